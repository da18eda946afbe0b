import { useState } from 'react';
import { View } from 'react-native';
import { Button } from '../app/kit/Button.tsx';
import { ListRow } from '../app/kit/ListRow.tsx';
import { Section } from '../app/kit/Section.tsx';
import { TextLink } from '../app/kit/TextLink.tsx';
import { useColors } from '../app/theme.tsx';
import { either, labelled } from '../base/language.ts';

export interface RemovableRow {
  key: string;
  title: string;
  detail?: string;
  value: string;
  onRemove(): void;
  /** A second action that corrects the entry instead of removing it. */
  other?: { label: string; onPress(): void };
}

/** Rows shown at first. Drawing years of daily entries would take seconds. */
const AT_ONCE = 10;

/** What was logged, with the newest first. Each row has a button that removes it. */
export function RemovableRows({ title, rows }: { title: string; rows: readonly RemovableRow[] }) {
  const colors = useColors();
  const [most, setMost] = useState(AT_ONCE);
  const older = rows.length - most;
  if (!rows.length) return null;
  const remove = either('Remove', 'Supprimer');
  return (
    <Section title={title}>
      <View>
        {rows.slice(0, most).map(({ key, title, detail, value, onRemove, other }) => (
          <ListRow key={key} title={title} detail={detail} value={value} isSet={false}>
            {other && (
              <TextLink
                label={other.label}
                accessibilityLabel={labelled(other.label, `${value}, ${title}`)}
                onPress={other.onPress}
              />
            )}
            <TextLink
              label={remove}
              accessibilityLabel={`${remove} ${value}, ${title}`}
              color={colors.error}
              onPress={onRemove}
            />
          </ListRow>
        ))}
      </View>
      {older > 0 && (
        <Button
          label={either(`${older} older`, `${older} plus anciennes`)}
          variant="text"
          onPress={() => setMost(most + 3 * AT_ONCE)}
        />
      )}
    </Section>
  );
}
