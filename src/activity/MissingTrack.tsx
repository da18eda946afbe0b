/*
 * Explains the absence of a map and tries to get the track where there may be one. A single state
 * drives both text and effect: 'coming' shows the busy line and starts a fetch, which ends in a
 * new Map screen, 'none' or 'failed'. The link shown after a failure only sets 'coming' again, and
 * that starts the next fetch.
 */
import { useEffect, useState } from 'react';
import { BusyLine } from '../app/kit/BusyLine.tsx';
import { Stack } from '../app/kit/layout.tsx';
import { TextLink } from '../app/kit/TextLink.tsx';
import { Words } from '../app/kit/Words.tsx';
import { type ShownActivity, useAppNavigation } from '../app/routes.ts';
import { t } from '../app/texts/texts.ts';
import { either } from '../base/language.ts';
import { fetchMissingTrack, mayHaveTrack } from '../library/import/trackBackfill.ts';

/** Says why an activity shows no map. If it came from the training log, this fetches a missing track. */
export function MissingTrack({ activity }: { activity: ShownActivity }) {
  const navigation = useAppNavigation();
  const [state, setState] = useState<'none' | 'coming' | 'failed'>(
    mayHaveTrack(activity) ? 'coming' : 'none',
  );
  useEffect(() => {
    if (state !== 'coming') return;
    let isOpen = true;
    // Null stands for a failed fetch, and a rejected promise is turned into null too, so both lead
    // to the offer to try again. The 'none' text has no such link.
    const settle = (gpx_path: string | null) => {
      // After the cleanup, a late answer must not replace the screen that the user has moved on
      // to.
      if (!isOpen) return;
      if (gpx_path) navigation.replace('Map', { activity: { ...activity, gpx_path } });
      else setState(gpx_path === null ? 'failed' : 'none');
    };
    fetchMissingTrack(activity).then(settle, () => settle(null));
    return () => {
      isOpen = false;
    };
  }, [state, activity, navigation]);

  if (state === 'coming')
    return (
      <BusyLine
        text={either(
          'Fetching the GPS track from intervals.icu…',
          'Chargement de la trace depuis intervals.icu…',
        )}
      />
    );
  if (state === 'none')
    return (
      <Words tone="muted" align="center">
        {t.noTrack}
      </Words>
    );
  return (
    <Stack gap={0} style={{ alignItems: 'center' }}>
      <Words tone="muted" align="center">
        {either('intervals.icu didn’t send the GPS track.', 'intervals.icu n’a pas envoyé la trace GPS.')}
      </Words>
      <TextLink label={either('Try again', 'Réessayer')} onPress={() => setState('coming')} />
    </Stack>
  );
}
