import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Polyline, Svg } from 'react-native-svg';
import { useColors } from '../../app/theme.tsx';

interface WatchFaceProps {
  diameter: number;
  selected?: boolean;
  children: ReactNode;
}

/** The round face of a watch. */
export function WatchFace({ diameter, selected = false, children }: WatchFaceProps) {
  const colors = useColors();
  return (
    <View
      style={[
        styles.face,
        {
          width: diameter,
          height: diameter,
          borderRadius: diameter / 2,
          backgroundColor: colors.background,
          borderWidth: selected ? 3 : 1,
          borderColor: selected ? colors.primary : colors.mutedText,
        },
      ]}
    >
      {children}
    </View>
  );
}

export function GraphLine({ diameter }: { diameter: number }) {
  const colors = useColors();
  return (
    <Svg
      aria-hidden
      width={diameter * 0.7}
      height={diameter * 0.28}
      viewBox="0 0 100 100"
      preserveAspectRatio="none"
    >
      <Polyline points="0,70 25,20 50,60 75,10 100,50" fill="none" stroke={colors.primary} strokeWidth={3} />
    </Svg>
  );
}

const styles = StyleSheet.create({
  face: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
});
