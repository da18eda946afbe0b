import { Pressable, StyleSheet, Text } from 'react-native';
import { useColors } from '../../app/theme.tsx';
import type { DisplayView } from './decode.ts';
import { sampleFigure } from './sampleFigures.ts';
import { GraphLine, WatchFace } from './WatchFace.tsx';
import { displayLayoutType } from './WatchFacePreview.tsx';

const DIAMETER = 216;
/** Text sizes of the figures for one, two and three fields. With three, the middle one is the largest. */
const FIGURE_SIZES = [[58], [40, 40], [26, 38, 26]];
/** Like the figures, labels don't grow with the page's text size, because the face has no more room. */
const LABEL_SIZE = 11;

export interface FieldsOnFaceProps {
  display: DisplayView;
  disabled: boolean;
  /** `field` is its position. */
  onPick(field: number): void;
}

/** A data screen as it will look during an exercise; a tap on a field changes it. */
export function FieldsOnFace({ display, disabled, onPick }: FieldsOnFaceProps) {
  const colors = useColors();
  const { fields } = display;
  const sizes = FIGURE_SIZES[fields.length - 1] ?? [];
  return (
    <WatchFace diameter={DIAMETER}>
      {displayLayoutType(display) === 'graph' && <GraphLine diameter={DIAMETER} />}
      {fields.map((field, at) => (
        // Hidden from screen readers, because the list next to the face has the same buttons.
        <Pressable
          key={at}
          aria-hidden
          tabIndex={-1}
          disabled={disabled}
          onPress={() => onPick(at)}
          style={({ pressed, hovered }) => [
            styles.field,
            at > 0 && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: colors.borderStrong },
            (hovered || pressed) && !disabled && { backgroundColor: `${colors.primary}14` },
          ]}
        >
          <Text style={[styles.figure, { color: colors.text, fontSize: sizes[at] ?? 22 }]}>
            {sampleFigure(field)}
          </Text>
          <Text numberOfLines={1} style={[styles.label, { color: colors.mutedText, fontSize: LABEL_SIZE }]}>
            {field.typeLabel}
          </Text>
        </Pressable>
      ))}
    </WatchFace>
  );
}

const styles = StyleSheet.create({
  field: {
    flexShrink: 1,
    alignSelf: 'stretch',
    alignItems: 'center',
    paddingVertical: 5,
  },
  figure: { fontWeight: '700', fontVariant: ['tabular-nums'], lineHeight: undefined },
  label: { maxWidth: DIAMETER * 0.6 },
});
