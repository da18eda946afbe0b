import { Circle, Path, Rect } from 'react-native-svg';
import type { Shape } from './shapes.ts';

const LINE_WIDTH = 1.9;

export function ShapeView({ shape, color }: { shape: Shape; color: string }) {
  switch (shape.kind) {
    case 'line':
      return <Path d={shape.d} {...stroke(color, shape.width)} />;
    case 'ring':
      return <Circle cx={shape.x} cy={shape.y} r={shape.r} {...stroke(color, shape.width)} />;
    case 'box':
      return <Rect {...corners(shape)} {...stroke(color, shape.width)} />;
    case 'dot':
      return <Circle cx={shape.x} cy={shape.y} r={shape.r} fill={color} />;
    case 'bar':
      return <Rect {...corners(shape)} fill={color} />;
    case 'area':
      return <Path d={shape.d} {...stroke(shape.width ? color : 'none', shape.width)} fill={color} />;
  }
}

const stroke = (color: string, strokeWidth = LINE_WIDTH) =>
  ({ fill: 'none', stroke: color, strokeWidth, strokeLinecap: 'round', strokeLinejoin: 'round' }) as const;

const corners = ({ x, y, w, h, r }: { x: number; y: number; w: number; h: number; r: number }) => ({
  x,
  y,
  width: w,
  height: h,
  rx: r,
});
