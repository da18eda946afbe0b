/*
 * Builds the main list of the gear screen from the shelf's flat list of gear and parts. Top-level
 * gear is first grouped in the order of gearKinds, then each group becomes either cards under a
 * heading or a single card with rows for adding a first piece. Parts stay out of the grouping and
 * are found again by parentId when their owner's card is drawn.
 */
import { StyleSheet, View } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Cards, Row } from '../../app/kit/layout.tsx';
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

/** Each kind with gear has its own section. Neighbouring kinds without gear share a card. */
export function KindSections({ shelf, open }: KindSectionsProps) {
  const { gear } = useStore(shelf);
  const groups: KindGroup[] = [];
  for (const kind of gearKinds()) {
    // Kinds are compared by identity, so gearKindOf has to return the same objects that gearKinds
    // lists.
    const ofKind = gear.filter((entry) => !entry.parentId && gearKindOf(entry.type) === kind);
    const last = groups.at(-1);
    // Only an unbroken run of empty kinds is merged. If only C of the kinds A, B, C and D has
    // gear, the groups are [A, B], [C] and [D].
    if (last && !last.gear.length && !ofKind.length) last.kinds.push(kind);
    else groups.push({ kinds: [kind], gear: ofKind });
  }
  return groups.map(({ kinds, gear: ofKind }) =>
    ofKind.length ? (
      <View key={kinds[0].type} role="region" aria-label={kinds[0].label} style={styles.group}>
        <KindHeading kind={kinds[0]} open={open} />
        <GearCards gear={ofKind} shelf={shelf} open={open} />
      </View>
    ) : (
      <Card key={kinds[0].type} style={styles.group}>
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
  /**
   * Has at least one kind, so kinds[0] needs no check. There are more only if the group has no
   * gear, which is why a section with cards can take its heading from the first kind alone.
   */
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

function GearCards({ gear, shelf, open }: KindSectionsProps & { gear: readonly GearEntry[] }) {
  // The gear passed in is top-level only, so parts have to come from the shelf's full list. They
  // are matched by owner and not by kind, as a part's own type says nothing about where it
  // belongs.
  const { gear: all } = useStore(shelf);
  return (
    <Cards>
      {gear.map((entry) => (
        <GearCard
          key={entry.id}
          gear={entry}
          parts={all.filter(({ parentId }) => parentId === entry.id)}
          shelf={shelf}
          open={open}
        />
      ))}
    </Cards>
  );
}

const styles = StyleSheet.create({
  group: { marginBottom: 12 },
  // The link has its own padding, so its text ends where the cards do.
  heading: { marginRight: -8 },
});
