import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useStore } from '../../base/store.ts';
import type { GearEntry } from '../gear/gearEntries.ts';
import { type GearKind, gearKindOf, gearKinds } from '../gear/gearKinds.ts';
import { GearCard } from './GearCard.tsx';
import type { OpenDialog } from './gearDialogs.ts';
import type { GearShelf } from './gearShelf.ts';

interface KindSectionsProps {
  shelf: GearShelf;
  open: OpenDialog;
}

/** Kinds of which there is gear stand for themselves; neighbours without any share a card. */
export function KindSections({ shelf, open }: KindSectionsProps) {
  const { gear } = useStore(shelf);
  const groups: KindGroup[] = [];
  for (const kind of gearKinds()) {
    const ofKind = gear.filter((entry) => !entry.parentId && gearKindOf(entry.type) === kind);
    const last = groups.at(-1);
    if (last && !last.gear.length && !ofKind.length) last.kinds.push(kind);
    else groups.push({ kinds: [kind], gear: ofKind });
  }
  return groups.map(({ kinds, gear: ofKind }) =>
    ofKind.length ? (
      <View key={kinds[0].type} role="region" aria-label={kinds[0].label}>
        <KindHeading kind={kinds[0]} open={open} />
        <GearCards gear={ofKind} shelf={shelf} open={open} />
      </View>
    ) : (
      <Card key={kinds[0].type} style={styles.unused}>
        {kinds.map(({ type, label, addText }) => (
          <ListRow
            key={type}
            title={label}
            value={`+ ${addText}`}
            isLink={false}
            onPress={() => open.add(addText, type)}
          />
        ))}
      </Card>
    ),
  );
}

interface KindGroup {
  kinds: [GearKind, ...GearKind[]];
  gear: GearEntry[];
}

function KindHeading({ kind: { type, label, addText }, open }: { kind: GearKind; open: OpenDialog }) {
  return (
    <Row gap={0} spread style={styles.heading}>
      <Words as="heading" level={2}>
        {label}
      </Words>
      <TextLink label={`＋ ${addText}`} onPress={() => open.add(addText, type)} />
    </Row>
  );
}

/** From this width on two cards stand side by side. */
const WIDE = 760;

function GearCards({ gear, shelf, open }: KindSectionsProps & { gear: readonly GearEntry[] }) {
  const { width } = useWindowDimensions();
  const { gear: all } = useStore(shelf);
  return (
    <View style={styles.cards}>
      {gear.map((entry) => (
        <View key={entry.id} style={width >= WIDE ? styles.half : styles.whole}>
          <GearCard
            gear={entry}
            parts={all.filter(({ parentId }) => parentId === entry.id)}
            shelf={shelf}
            open={open}
          />
        </View>
      ))}
    </View>
  );
}

const GAP = 12;

const styles = StyleSheet.create({
  unused: { marginBottom: GAP },
  // The link's own padding ends where the cards do.
  heading: { marginRight: -8 },
  cards: { flexDirection: 'row', flexWrap: 'wrap', marginHorizontal: -GAP / 2 },
  whole: { width: '100%', paddingHorizontal: GAP / 2, paddingBottom: GAP },
  half: { width: '50%', paddingHorizontal: GAP / 2, paddingBottom: GAP },
});
