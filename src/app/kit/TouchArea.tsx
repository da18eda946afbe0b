import { View } from 'react-native';

interface TouchAreaProps {
  /** How far it reaches past the left and right edges. */
  x?: number;
  /** The same above and below. */
  y: number;
}

/** Inside a small button: makes it large enough for a finger. */
export const TouchArea = ({ x = 0, y }: TouchAreaProps) => (
  <View style={{ position: 'absolute', top: -y, bottom: -y, left: -x, right: -x }} />
);
