/*
 * Brings links with the app's scheme to listeners and opens outside addresses in a new tab. A link
 * comes either in the address that the page was started with, which `launchLink` hands out, or
 * over a broadcast channel from another page of the same origin. Broadcast links that come before
 * anybody listens wait for the first listener.
 */
import type { Links } from '../links.ts';
import { phone } from '../phone.ts';
import { ignoreSecondTap } from './dialogs.ts';
import { texts } from './texts.ts';

const SCHEME = 'brennvik://';

/** Receives links from the page "/oauth/…", to which outside sign-ins return. */
export function browserLinks(): Links {
  const launch = takeLaunchLink();
  const listeners = new Set<(link: string) => void>();
  let early: string[] = [];

  const arrivals = new BroadcastChannel('links');
  arrivals.onmessage = ({ data }) => {
    if (typeof data?.link !== 'string' || !data.link.startsWith(SCHEME)) return;
    // Confirms the link even if nobody listens yet, because it is kept.
    arrivals.postMessage({ taken: data.link });
    if (!listeners.size) early.push(data.link);
    // The copy keeps a listener that is added during the loop from getting this link too.
    for (const listener of [...listeners]) listener(data.link);
  };

  return {
    launchLink: async () => launch,
    onLink(listener) {
      listeners.add(listener);
      for (const link of early) listener(link);
      early = [];
      return () => void listeners.delete(listener);
    },
    signInReturn: (name) => `${location.origin}/oauth/${name}`,
    async open(address) {
      if (!/^(https?|mailto|geo):/i.test(address)) throw new Error(texts.notAWebAddress(address));
      // A page may open another one only right after a tap.
      if (navigator.userActivation?.isActive === false) {
        phone().dialogs.alert({
          title: texts.openOutsideTitle,
          message: address,
          buttons: [
            { text: texts.cancel, style: 'cancel' },
            { text: texts.open, onPress: () => openTab(address) },
          ],
        });
      } else openTab(address);
    },
  };
}

function openTab(address: string) {
  window.open(address, '_blank', 'noopener,noreferrer');
  ignoreSecondTap();
}

/** Takes the link out of the page's address, so that a reload doesn't deliver it again. */
function takeLaunchLink(): string | null {
  const address = new URL(location.href);
  const link = address.searchParams.get('link');
  if (link === null) return null;
  address.searchParams.delete('link');
  history.replaceState(history.state, '', address);
  // A link with another scheme is dropped, though the address has been cleaned already.
  return link.startsWith(SCHEME) ? link : null;
}
