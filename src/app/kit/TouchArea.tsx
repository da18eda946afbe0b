import { View } from 'react-native';

interface TouchAreaProps {
  /** How far the area extends beyond the left and right edges. */
  x?: number;
  /** How far it extends above and below. */
  y: number;
}

/** Placed inside a small button, this makes it large enough for a finger. */
export const TouchArea = ({ x = 0, y }: TouchAreaProps) => (
  <View style={{ position: 'absolute', top: -y, bottom: -y, left: -x, right: -x }} />
);
