/*
 * Lays out the gear page by kind. `KindSections` sorts the shelf's top-level gear into groups,
 * then draws a heading with cards for a kind that has gear, and a compact card of rows for kinds
 * that have none. Headings and rows both lead to `open.add` with the type of their kind.
 * `GearCards` goes back to the shelf for the parts, which the grouping has left out.
 */
import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { cornerRadius, textSize, useColors } from '../../app/theme.tsx';
import { useStore } from '../../base/store.ts';
import { GearCard } from './GearCard.tsx';
import type { OpenDialog } from './gearDialogs.ts';
import { type GearKind, gearKindOf, gearKinds } from './gearKinds.ts';
import type { GearEntry, GearShelf } from './gearShelf.ts';

interface KindSectionsProps {
  shelf: GearShelf;
  open: OpenDialog;
}

/** Kinds of which there is gear stand for themselves; neighbours without any share a card. */
export function KindSections({ shelf, open }: KindSectionsProps) {
  const { gear } = useStore(shelf);
  const groups: KindGroup[] = [];
  // The order of `gearKinds` is kept. If the first and last of four kinds have gear, the groups
  // are the first alone, the two in the middle together, and the last alone.
  for (const kind of gearKinds()) {
    // Kinds are compared as objects, so `gearKindOf` has to return the very objects that
    // `gearKinds` lists; copies would make each kind look unused.
    const ofKind = gear.filter((entry) => !entry.parentId && gearKindOf(entry.type) === kind);
    const last = groups.at(-1);
    // Both the previous group and this kind must be empty to be joined. A kind with gear therefore
    // has a group of its own.
    if (last && !last.gear.length && !ofKind.length) last.kinds.push(kind);
    else groups.push({ kinds: [kind], gear: ofKind });
  }
  // The first kind's type serves as the key, which is unique because each kind is in one group.
  return groups.map(({ kinds, gear: ofKind }) =>
    ofKind.length ? (
      <View key={kinds[0].type} role="region" aria-label={kinds[0].label}>
        <KindHeading kind={kinds[0]} open={open} />
        <GearCards gear={ofKind} shelf={shelf} open={open} />
      </View>
    ) : (
      <Card key={kinds[0].type} padding={4} style={styles.unused}>
        {kinds.map((kind, at) => (
          <UnusedKind key={kind.type} kind={kind} open={open} isFirst={at === 0} />
        ))}
      </Card>
    ),
  );
}

/**
 * The tuple type guarantees at least one kind, so `kinds[0]` needs no check. When `gear` isn't
 * empty, `kinds` has exactly one element.
 */
interface KindGroup {
  kinds: [GearKind, ...GearKind[]];
  gear: GearEntry[];
}

interface KindProps {
  kind: GearKind;
  open: OpenDialog;
}

function KindHeading({ kind: { type, label, addText }, open }: KindProps) {
  const colors = useColors();
  return (
    <View style={styles.heading}>
      <Text role="heading" aria-level={2} style={[styles.kind, { color: colors.text }]}>
        {label}
      </Text>
      <TextLink label={`＋ ${addText}`} onPress={() => open.add(addText, type)} />
    </View>
  );
}

/** The whole row adds the first gear of its kind. */
function UnusedKind({ kind: { type, label, addText }, open, isFirst }: KindProps & { isFirst: boolean }) {
  const colors = useColors();
  return (
    <View style={[styles.unusedRow, !isFirst && [styles.line, { borderColor: colors.border }]]}>
      <Pressable
        role="button"
        aria-label={`＋ ${addText}`}
        onPress={() => open.add(addText, type)}
        style={({ pressed, hovered }) => [
          styles.unusedKind,
          hovered && { backgroundColor: colors.cardNested },
          pressed && styles.pressed,
        ]}
      >
        <Text style={[styles.unusedLabel, { color: colors.text }]}>{label}</Text>
        <Text style={[styles.add, { color: colors.primaryInk }]}>{`+ ${addText}`}</Text>
      </Pressable>
    </View>
  );
}

/** From this width on two cards stand side by side. */
const WIDE = 760;

/**
 * `gear` holds the entries of one kind without parts, so the parts must come from the full list.
 */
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

/**
 * Each card has half the gap as padding on either side: 6 + 6 makes 12 between neighbours. The
 * row's margin of −6 takes back the outer halves, so that the cards line up with the page.
 */
const GAP = 12;

const styles = StyleSheet.create({
  unused: { marginBottom: GAP },
  unusedRow: { marginHorizontal: 4 },
  line: { borderTopWidth: StyleSheet.hairlineWidth },
  unusedKind: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignContent: 'center',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 48,
    paddingHorizontal: 8,
    borderRadius: cornerRadius.small,
  },
  unusedLabel: { fontSize: textSize.bodyLarge },
  add: { flexShrink: 1, fontSize: textSize.body, fontWeight: '600' },
  pressed: { opacity: 0.7 },
  // The link's own padding ends where the cards do.
  heading: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    marginRight: -8,
  },
  kind: { fontSize: textSize.heading, fontWeight: '700' },
  cards: { flexDirection: 'row', flexWrap: 'wrap', marginHorizontal: -GAP / 2 },
  whole: { width: '100%', paddingHorizontal: GAP / 2, paddingBottom: GAP },
  half: { width: '50%', paddingHorizontal: GAP / 2, paddingBottom: GAP },
});
