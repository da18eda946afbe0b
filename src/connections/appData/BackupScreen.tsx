/*
 * Shows the card for the app's own data and, only where `reachesWatches()` is true, the watch
 * backups below it.
 */
import { Page } from '../../app/kit/Page.tsx';
import { reachesWatches } from '../../devices/watch/bleLink.ts';
import { WatchBackups } from '../../navigation/backup/WatchBackups.tsx';
import { AppDataCard } from './AppDataCard.tsx';

export const BackupScreen = () => (
  <Page>
    <AppDataCard />
    {reachesWatches() && <WatchBackups />}
  </Page>
);
