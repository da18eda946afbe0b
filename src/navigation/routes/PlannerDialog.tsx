import { ScrollView } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { ModalCard } from '../../app/kit/ModalCard.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { spacing } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';

/** Route planners, with the page to open for each. */
const PLANNERS = [
  { name: 'Suunto planner', detail: t.routePlannerOnline, address: 'https://maps.suunto.com' },
  { name: 'Komoot', detail: t.routePlannerOnline, address: 'https://www.komoot.com/plan' },
  { name: 'Openrunner', detail: t.routePlannerOnline, address: 'https://www.openrunner.com' },
  {
    name: 'Garmin BaseCamp',
    detail: t.routePlannerOfflineWinMac,
    address: 'https://www.garmin.com/software/basecamp',
  },
  {
    name: 'QMapShack',
    detail: t.routePlannerOfflineAll,
    address: 'https://github.com/Maproom/qmapshack/wiki',
  },
  {
    name: either('Maps for BaseCamp and Garmin devices', 'Cartes pour BaseCamp et appareils Garmin'),
    address: 'https://garmin.openstreetmap.nl',
  },
  {
    name: either('Maps for BaseCamp and QMapShack', 'Cartes pour BaseCamp et QMapShack'),
    address: 'https://www.freizeitkarte-osm.de',
  },
];

export function PlannerDialog({ visible, onClose }: { visible: boolean; onClose(): void }) {
  return (
    <ModalCard visible={visible} label={t.routePlannerTitle} onClose={onClose}>
      <ScrollView contentContainerStyle={{ gap: 10, padding: spacing.medium }}>
        <Words as="heading" level={2}>
          {t.routePlannerTitle}
        </Words>
        <Words as="strong">{t.routeWatchNote}</Words>
        <Words>{t.routePlannerIntro}</Words>
        {PLANNERS.map(({ name, detail, address }) => (
          <ListRow key={name} title={name} detail={detail} onPress={() => phone().links.open(address)} />
        ))}
      </ScrollView>
      <Button variant="text" tone="primary" label={t.close} grow={false} onPress={onClose} />
    </ModalCard>
  );
}
