/*
 * Draws a weather code as vector graphics on a grid of 32 by 32 units, scaled to the wanted size.
 * The code is first turned into an emoji, which serves only as the key to a drawing and is not
 * shown itself. The drawings share a cloud, a sun and a line style.
 */
import type { ReactNode } from 'react';
import { Circle, G, Path, Svg } from 'react-native-svg';
import { useThemeMode } from '../app/theme.tsx';
import { weatherEmoji } from './weatherWords.ts';

interface WeatherSymbolProps {
  /** WMO code. */
  code: number;
  size: number;
}

const SUN = '#EE9B2D';
const WATER = '#3F8FCB';
/**
 * The flat base of the cloud lies at y = 25. The raised copy has it at 21, which leaves room below
 * for rain, fog or lightning.
 */
const CLOUD = 'M9 25a5.4 5.4 0 0 1 .5-10.8A7.4 7.4 0 0 1 23.7 15.6A4.8 4.8 0 0 1 23.4 25Z';

/** Draws the weather emoji, because phones and computers each have their own, or none. */
export function WeatherSymbol({ code, size }: WeatherSymbolProps) {
  const { isDark } = useThemeMode();
  const cloud = <Path d={CLOUD} fill={isDark ? '#B9C3D1' : '#9DA9BA'} />;
  const raised = <G transform="translate(0 -4)">{cloud}</G>;
  // Later shapes cover earlier ones, so the cloud must follow the sun to hide part of it.
  const drawings: Record<string, ReactNode> = {
    '☀': <Sun x={16} y={16} r={6} />,
    '🌤': (
      <>
        <Sun x={18.5} y={10.5} r={4} />
        {cloud}
      </>
    ),
    '☁': cloud,
    '🌫': (
      <>
        {raised}
        <Path d="M6 24.5h14M11 28.5h15" stroke={isDark ? '#B9C3D1' : '#9DA9BA'} {...thin} />
      </>
    ),
    '🌧': (
      <>
        {raised}
        <Path d="M11 24l-1.5 4M16.5 24l-1.5 4M22 24l-1.5 4" stroke={WATER} {...thin} />
      </>
    ),
    '❄': (
      <Path
        d="M16 5v22M6.5 10.5l19 11M25.5 10.5l-19 11M13 7l3 3 3-3M13 25l3-3 3 3"
        stroke="#6AA9DA"
        {...thin}
      />
    ),
    '⛈': (
      <>
        {raised}
        <Path d="M17.5 21l-4 5.5h3.5l-1.5 4.5 5-6h-3.5l2-4Z" fill={SUN} />
      </>
    ),
  };
  // The emoji ends in the variation selector U+FE0F, which the keys lack, so it must go before the
  // lookup. An emoji without a drawing leaves the picture empty.
  return (
    <Svg aria-hidden width={size} height={size} viewBox="0 0 32 32">
      {drawings[weatherEmoji(code).replace('\ufe0f', '')]}
    </Svg>
  );
}

/**
 * Without `fill: 'none'`, SVG would fill the open lines with black.
 */
const thin = { strokeWidth: 2, strokeLinecap: 'round', strokeLinejoin: 'round', fill: 'none' } as const;

/**
 * Draws eight rays, 45° apart, each 2.5 units long and 2.5 units from the disc. For x = 16, y = 16
 * and r = 6 the first is "M24.5 16.0L27.0 16.0".
 */
function Sun({ x, y, r }: { x: number; y: number; r: number }) {
  const rays = Array.from({ length: 8 }, (_, index) => {
    const [dx, dy] = [Math.cos((index * Math.PI) / 4), Math.sin((index * Math.PI) / 4)];
    const [from, to] = [r + 2.5, r + 5];
    const at = (length: number) => `${(x + dx * length).toFixed(1)} ${(y + dy * length).toFixed(1)}`;
    return `M${at(from)}L${at(to)}`;
  });
  return (
    <>
      <Circle cx={x} cy={y} r={r} fill={SUN} />
      <Path d={rays.join('')} stroke={SUN} {...thin} />
    </>
  );
}
