import type { Fault, LoggedRequest, StandIn } from './types.ts';

/**
 * The empty kind means no fault. It is selected when fault is null, and the script turns it back
 * into null before posting.
 */
const FAULTS: [Fault | '', string][] = [
  ['', 'works'],
  ['slow', 'is slow (5 s)'],
  ['down', 'is down (503)'],
  ['refuse', 'refuses the key (401)'],
  ['busy', 'gets too many requests (429)'],
  ['nonsense', 'answers with nonsense'],
  ['cut', 'drops the connection'],
];

/** A page on which the user chooses how each stand-in behaves. */
export function controlPage(
  places: { standIn: StandIn; fault: { kind: Fault } | null; log: LoggedRequest[] }[],
) {
  const rows = places.map(({ standIn: { name, about }, fault, log }) => {
    const options = FAULTS.map(
      ([kind, text]) =>
        `<option value="${kind}"${kind === (fault?.kind ?? '') ? ' selected' : ''}>${text}</option>`,
    );
    return `<tr><th scope="row">${name}<small>${about}</small></th>
<td><select aria-label="${name}" data-name="${name}">${options.join('')}</select></td>
<td><a href="/control/${name}/log">${log.length} requests</a></td></tr>`;
  });
  // A changed menu already shows the new choice, so only the button reloads, and it waits for the
  // answer first so that the new page isn't built too early.
  return `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Stand-ins for outside services</title>
<style>
:root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif; }
body { max-width: 52rem; margin: 2rem auto; padding: 0 1rem; }
table { width: 100%; border-collapse: collapse; }
td { white-space: nowrap; }
th, td { padding: .7rem .5rem; border-top: 1px solid #8884; text-align: left; }
small { display: block; font-weight: normal; opacity: .7; }
select, button { font: inherit; padding: .3rem .5rem; }
</style></head><body>
<h1>Stand-ins for outside services</h1>
<p>The app of <code>npm run demo</code> uses these instead of the real services. They forget everything when they stop.</p>
<table>${rows.join('')}</table>
<p><button type="button" id="reset">Start over</button></p>
<script>
for (const select of document.querySelectorAll('select')) {
  select.onchange = () => fetch('/control/' + select.dataset.name, { method: 'POST', body: JSON.stringify({ fault: select.value || null }) });
}
document.getElementById('reset').onclick = () => fetch('/control', { method: 'DELETE' }).then(() => location.reload());
</script></body></html>`;
}
