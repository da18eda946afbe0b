import { Page } from '../../app/kit/Page.tsx';
import { WatchBackups } from '../../navigation/backup/WatchBackups.tsx';
import { AppDataCard } from './AppDataCard.tsx';

export const BackupScreen = () => (
  <Page>
    <AppDataCard />
    <WatchBackups />
  </Page>
);
