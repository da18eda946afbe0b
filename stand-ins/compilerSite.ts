/*
 * Answers like a compiler for watch apps, and serves a small page to try it by hand. A posted
 * source that starts with a brace is read as a workout in JSON, and other text as a program with a
 * header of variables. Both paths build a binary with the program builders of the app itself and
 * return it with a few facts. Whatever they throw on bad input becomes a 422 answer with the
 * message.
 */
import { guidedProgram, ruleProgram } from '../src/virtual/watch/ruleProgram.ts';
import { notFound } from './requests.ts';
import type { Answer, StandIn } from './types.ts';

interface WorkoutStep {
  type: { typeName: string; value?: number };
  duration?: { durationName: string; value: number };
  target?: { targetName: string; valueRange?: { min: number; max: number } };
  text?: string;
}

/**
 * Passes the checks in timer: both markers, one variable set to 0, a RESULT and no unpaired brace.
 */
const SAMPLE = `/***HEADER***/
BEERS = 0
/***ENDHEADER***/
BEERS = SUUNTO_ENERGY / 150;
RESULT = BEERS;
postfix = "beer";
`;

export default {
  name: 'compiler',
  about: 'A compiler for watch apps: a page that takes source code or a workout.',
  services: { compileSite: '' },
  // There is no state to set up, as an answer depends on the request alone.
  begin: () => null,
  handle({ method, path, body, address }) {
    if (method === 'GET' && path === '/') return { text: page(address), type: 'text/html; charset=utf-8' };
    return method === 'POST' && path === '/compile' ? compiled(body.toString('utf8')) : notFound();
  },
} satisfies StandIn<null>;

function compiled(source: string): Answer {
  try {
    const { binary, ...facts } = source.trimStart().startsWith('{') ? guided(source) : timer(source);
    // The binary is spread into a plain array because JSON would write a typed array as an object,
    // not as a list of numbers.
    return { json: { binary: [...binary], ...facts } };
  } catch (error) {
    return { status: 422, text: `Syntax error: ${(error as Error).message}` };
  }
}

function guided(source: string) {
  const { name, steps } = JSON.parse(source);
  const all = writtenOut(steps);
  if (!all.length) throw new Error('a workout needs steps');
  // The count and the texts both come from the written-out steps, so a step repeated three times
  // has three texts.
  return { binary: guidedProgram(all.length, 1, all.map(stepTextOf)), activityId: 1, name };
}

/** The units of a workout are beats, turns and metres a second, and seconds a metre. */
const SHOWN: Record<string, [unit: string, factor: number]> = {
  hr: ['bpm', 60],
  cadence: ['rpm', 60],
  power: ['W', 1],
  pace: ['s/km', 1000],
  speed: ['km/h', 3.6],
};
const LENGTHS: Record<string, string> = { time: 's', distance: 'm' };

/** What the watch shows during the step: "Force: 300 s, 240 to 260 W". */
function stepTextOf({ duration, target, text }: WorkoutStep): string {
  const { durationName = '', value } = duration ?? {};
  // A duration without a unit in LENGTHS is shown by its name alone, and a step without a duration
  // shows nothing here.
  const length = LENGTHS[durationName] ? `${value} ${LENGTHS[durationName]}` : durationName;
  const [unit, factor] = SHOWN[target?.targetName ?? ''] ?? ['', 1];
  const { min, max } = target?.valueRange ?? {};
  // Heart rate bounds of 2 and 2.5 beats a second become 120 and 150 bpm, and a pace of 0.3
  // seconds a metre becomes 300 s/km. A missing bound counts as 0.
  const [low, high] = [min, max].map((bound) => Math.round((bound ?? 0) * factor));
  return `${text}: ${length}${target?.valueRange ? `, ${low} to ${high} ${unit}` : ''}`;
}

/**
 * Replaces each repeated block by its copies. A warm-up, a block of run and rest repeated 3 times,
 * and a cool-down give 1 + 6 + 1 = 8 steps. One start and one count are remembered at a time, so
 * blocks must not be nested.
 */
function writtenOut(steps: readonly WorkoutStep[]): WorkoutStep[] {
  const all: WorkoutStep[] = [];
  let from = 0;
  let times = 1;
  for (const step of steps) {
    const { typeName, value = 1 } = step.type;
    if (typeName === 'repeatStart') [from, times] = [all.length, value];
    else if (typeName === 'repeatEnd') {
      // Takes the block out of the list before putting it back, so the count is the total number
      // of rounds and not the number of extra ones.
      const block = all.splice(from);
      for (let time = 0; time < times; time++) all.push(...block);
    } else all.push(step);
  }
  return all;
}

/** The program only reads and writes each variable once, which is enough for a watch that doesn't run it. */
function timer(source: string) {
  const [, header = '', program = ''] =
    /^\/\*\*\*HEADER\*\*\*\/\n([\s\S]*?)\n\/\*\*\*ENDHEADER\*\*\*\/\n([\s\S]+)$/.exec(source) ?? [];
  // Only header lines of exactly the form "NAME = 0" count as variables. If the markers are
  // missing, the header is empty and the next check throws.
  const variables = header.split('\n').filter((line) => /^\w+ = 0$/.test(line));
  if (!variables.length || !program.includes('RESULT')) throw new Error('no variables, or no RESULT');
  // Compares the numbers of opening and closing braces, not their order.
  if (program.split('{').length !== program.split('}').length) throw new Error('brackets don’t match');
  // Each variable adds six numbers and the end adds one, so two variables give 13.
  const code = variables.flatMap((_, slot) => [20, slot, 0, 21, slot, 0]);
  return { binary: ruleProgram([...code, 31], 4711), activityId: 3 };
}

const page = (address: string) => `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Watch-app compiler</title>
<style>
:root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif; }
body { max-width: 44rem; margin: 1rem auto; padding: 0 1rem; }
textarea { box-sizing: border-box; width: 100%; height: 14rem; font: 13px/1.4 monospace; }
button { font: inherit; padding: .5rem 1.2rem; margin: .6rem 0; }
</style></head><body>
<h1>Watch-app compiler</h1>
<textarea id="source" aria-label="Source" spellcheck="false">${SAMPLE}</textarea>
<button type="button" id="compile">Compile</button>
<textarea id="result" aria-label="Result" readonly onfocus="this.select()"></textarea>
<script>
document.getElementById('compile').onclick = async () => {
  const answer = await fetch('${address}/compile', { method: 'POST', body: document.getElementById('source').value });
  document.getElementById('result').value = await answer.text();
};
</script></body></html>`;
