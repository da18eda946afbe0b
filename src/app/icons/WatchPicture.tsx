import { Circle, G, Line, Path, Rect, Text } from 'react-native-svg';
import { kilometres } from '../../base/figures.ts';

interface WatchLook {
  strap: { fill: string; stroke?: string; strokeWidth?: number };
  button: string;
  caseRing: { fill: string; stroke: string; strokeWidth: number };
  tick: { stroke: string; strokeWidth: number };
  face: { fill: string; stroke: string; strokeWidth: number };
  words: { title: string; speed: string; unit: string; foot: string };
  rule: string;
}

const photo: WatchLook = {
  strap: { fill: '#1b1d21' },
  button: '#1b1d21',
  caseRing: { fill: '#17191d', stroke: '#000000', strokeWidth: 1.2 },
  tick: { stroke: '#8d929c', strokeWidth: 0.8 },
  face: { fill: '#050607', stroke: '#000000', strokeWidth: 1 },
  words: { title: '#e8eaee', speed: '#f1f2f4', unit: '#9aa0aa', foot: '#b9bec7' },
  rule: '#4a4f58',
};

const outline = (color: string): WatchLook => ({
  strap: { fill: 'none', stroke: color, strokeWidth: 2.2 },
  button: color,
  caseRing: { fill: 'none', stroke: color, strokeWidth: 2.6 },
  tick: { stroke: color, strokeWidth: 1.2 },
  face: { fill: 'none', stroke: color, strokeWidth: 1.2 },
  words: { title: color, speed: color, unit: color, foot: color },
  rule: color,
});

/** The detailed drawing of a sports watch, on a grid of 120 × 140: filled, or as an outline in one colour. */
export function WatchPicture({ outlineColor }: { outlineColor?: string }) {
  const look = outlineColor ? outline(outlineColor) : photo;
  return (
    <G strokeLinecap="round" strokeLinejoin="round">
      <Path d="M49 2h22l2 36H47ZM49 138h22l2-36H47Z" {...look.strap} />
      {[22, 94].map((x) =>
        [46, 85].map((y) => (
          <Rect key={`${x},${y}`} x={x} y={y} width={4} height={9} rx={2} fill={look.button} />
        )),
      )}
      <Circle cx={60} cy={70} r={36} {...look.caseRing} />
      <Path d="M60 35.8v1.8M60 102.4v1.8M25.8 70h1.800M92.4 70h1.800" {...look.tick} />
      <Circle cx={60} cy={70} r={31} {...look.face} />
      <G stroke="none" fontWeight="bold">
        <Text x={60} y={50} fontSize={4.6} letterSpacing={0.8} textAnchor="middle" fill={look.words.title}>
          VMAX
        </Text>
        <Text x={55} y={75} fontSize={23} fontFamily="monospace" textAnchor="middle" fill={look.words.speed}>
          30
        </Text>
        <Text x={80} y={75} fontSize={6.5} textAnchor="end" fill={look.words.unit}>
          kts
        </Text>
      </G>
      <Line
        x1={40}
        y1={82}
        x2={80}
        y2={82}
        stroke={look.rule}
        strokeWidth={0.7}
        strokeDasharray="1.2 1.6"
        strokeLinecap="butt"
      />
      <Text x={60} y={92} fontSize={6} fontFamily="monospace" textAnchor="middle" fill={look.words.foot}>
        {`12:45 · ${kilometres(5800)}`}
      </Text>
    </G>
  );
}
