import { PickChip } from '../../app/kit/PickChip.tsx';
import { ScrollRow } from '../../app/kit/ScrollRow.tsx';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { activityIconName } from '../sports/sportNames.ts';

interface SportFilterProps {
  sports: readonly string[];
  /** "" for all. */
  sport: string;
  onChoose(sport: string): void;
}

export function SportFilter({ sports, sport, onChoose }: SportFilterProps) {
  return (
    <ScrollRow inset={12}>
      <PickChip label={t.all} picked={!sport} onPress={() => onChoose('')} />
      {sports.map((name) => (
        <PickChip
          key={name}
          label={sportTitle(name)}
          icon={activityIconName(name)}
          picked={name === sport}
          onPress={() => onChoose(name)}
        />
      ))}
    </ScrollRow>
  );
}
