import { Svg } from 'react-native-svg';
import { type IconName, pictograms } from './icons/pictograms.ts';
import { ShapeView } from './icons/ShapeView.tsx';
import { WatchPicture } from './icons/WatchPicture.tsx';
import { useThemeMode } from './theme.tsx';

export type { IconName };

interface IconProps {
  /** Unknown names draw nothing and take up no space. */
  name: IconName | (string & {});
  /** The edge of the square in points. */
  size?: number;
  color?: string;
}

/** From this size on, the watch has a more detailed picture. */
const WATCH_PICTURE_FROM = 30;

export function Icon({ name, size = 20, color = '#000' }: IconProps) {
  if (!isIconName(name)) return null;
  if (name === 'watch' && size >= WATCH_PICTURE_FROM) return <LargeWatch size={size} color={color} />;
  return (
    <Svg aria-hidden width={size} height={size} viewBox="0 0 24 24" style={{ flexShrink: 0 }}>
      {pictograms[name].map((shape, at) => (
        <ShapeView key={at} shape={shape} color={color} />
      ))}
    </Svg>
  );
}

const isIconName = (name: string): name is IconName => Object.hasOwn(pictograms, name);

function LargeWatch({ size, color }: { size: number; color: string }) {
  const { isDark } = useThemeMode();
  return (
    <Svg aria-hidden width={size} height={size} viewBox="0 0 120 140">
      <WatchPicture outlineColor={isDark ? color : undefined} />
    </Svg>
  );
}
