import { showAlert } from '../phone/dialogs.ts';
import { phone } from '../phone/phone.ts';
import { messageOf } from './errors.ts';
import { t } from './texts/texts.ts';

/** Handles the link that launched the app and those that arrive while it runs. The returned function stops that. */
export function takeLinks(): () => void {
  const stop = phone().links.onLink(processOAuthUrl);
  phone()
    .links.launchLink()
    .then(processOAuthUrl, () => {});
  return stop;
}

/** Finishes an outside sign-in and reports the outcome. Never rejects. */
export async function processOAuthUrl(link: string | null): Promise<void> {
  if (!link) return;
  try {
    if (!new URL(link).searchParams.get('code')) throw new Error(t.oauthMissingCode);
    if (!link.startsWith('brennvik://oauth/strava')) return;
    const { handleOAuthCallback } = await import('../services/stravaClient.ts');
    await handleOAuthCallback(link);
    showAlert('Strava', t.stravaConnected);
  } catch (error) {
    showAlert(t.error, messageOf(error) || undefined);
  }
}
