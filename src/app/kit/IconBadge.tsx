/*
 * Centres an icon in a pale disc of the primary colour. Both scale with the size: the default of
 * 34 gives a corner radius of 17 and an icon of 17.
 */
import { View } from 'react-native';
import { Icon, type IconName } from '../Icon.tsx';
import { useColors } from '../theme.tsx';

interface IconBadgeProps {
  icon: IconName;
  size?: number;
}

export function IconBadge({ icon, size = 34 }: IconBadgeProps) {
  const colors = useColors();
  return (
    <View
      style={{
        width: size,
        height: size,
        borderRadius: size / 2,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: `${colors.primary}1A`,
      }}
    >
      <Icon name={icon} size={size / 2} color={colors.primary} />
    </View>
  );
}
