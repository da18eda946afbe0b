/*
 * Draws the forecast along the route as one SVG picture. The component measures its width, has
 * forecastPlot turn the profile rows and the dark flags into coordinates, and then only places
 * shapes and texts at them. Everything inside the SVG is in plot units, which the viewBox enlarges
 * to the size on screen. LabelOnLine draws the figures that may lie across the temperature line.
 */
import { View } from 'react-native';
import { G, Line, Path, Rect, Svg, Text } from 'react-native-svg';
import { useDrawingWidth } from '../../app/kit/useDrawingWidth.ts';
import { useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { forecastPlot, type Label, PLOT } from './forecastPlot.ts';
import type { Forecast } from './routeForecast.ts';

/**
 * The rain colour serves both the bars and the label of the peak, which ties the figure to its
 * bar.
 */
const CHART_COLOURS = { temperature: '#e8833a', rain: '#4e7cc4' };

/** Opacity of the background where it is dark, as two hex digits to add to the colour. */
export const NIGHT_OPACITY = '22';

/** The plot is drawn larger than calculated, because its small letters have to be readable on the road. */
const SCALE = 1.25;

/** Temperature, rain and wind along the route. The background is darker where it is night. */
export function ForecastChart({ forecast: { plan, dark } }: { forecast: Forecast }) {
  const colors = useColors();
  const [points, place, scale] = useDrawingWidth();
  // The plot is calculated for a narrower drawing, which the viewBox then stretches. With 400
  // points, it is laid out 320 units wide and each unit takes 1.25 points. The height below is
  // multiplied by the same factor; without that, the picture would not fit its box.
  const width = points / SCALE;
  const plot = forecastPlot(plan.profile, dark, width);
  const { right } = plot;
  // The size is in plot units, so 8 comes out as 10 points on screen when enlarged by 1.25.
  const muted = { fontSize: 8, fill: colors.mutedText };
  // SVG paints in document order: nights lie at the back, then the grid, the rain and the
  // temperature line, with the labels on top. Positions along x serve as keys, so two items of one
  // kind must not share an x. Rain bars are 4 units wide, centred on x by starting 2 before it,
  // and grow upwards from the bottom. The wind triangles point down when the wind is behind and up
  // otherwise.
  return (
    <View
      {...place}
      role="img"
      aria-label={either(
        'Temperature, rain and wind along the route',
        'Température, pluie et vent le long de l’itinéraire',
      )}
    >
      <Svg
        width="100%"
        height={PLOT.height * SCALE * scale}
        viewBox={`0 0 ${width} ${PLOT.height}`}
        style={{ overflow: 'visible' }}
      >
        <G fontFamily="system-ui, sans-serif" textAnchor="middle">
          {plot.nights.map((night) => (
            <Rect
              key={night.x}
              {...night}
              y={PLOT.top}
              height={PLOT.bottom - PLOT.top}
              fill={`${colors.text}${NIGHT_OPACITY}`}
            />
          ))}
          {[PLOT.top, (PLOT.top + PLOT.bottom) / 2, PLOT.bottom].map((y) => (
            <Line
              key={y}
              x1={PLOT.left}
              x2={right}
              y1={y}
              y2={y}
              stroke={colors.border}
              strokeWidth={0.5}
              strokeOpacity={0.5}
            />
          ))}
          {plot.rain.map(({ x, height }) => (
            <Rect
              key={x}
              x={x - 2}
              y={PLOT.bottom - height}
              width={4}
              height={height}
              fill={CHART_COLOURS.rain}
              fillOpacity={0.5}
            />
          ))}
          <Path
            d={plot.line}
            fill="none"
            stroke={CHART_COLOURS.temperature}
            strokeWidth={2.4}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
          {plot.temperatures.map((label) => (
            <LabelOnLine key={label.x} label={label} color={colors.text} />
          ))}
          {plot.peak && <LabelOnLine label={plot.peak} color={CHART_COLOURS.rain} />}
          {plot.winds.map(({ x, isBehind, color, text }) => (
            <G key={x}>
              <Path d={isBehind ? `M${x - 3} 9h6l-3 6z` : `M${x - 3} 15h6l-3 -6z`} fill={color} />
              <Text x={x} y={7} {...muted}>
                {text}
              </Text>
            </G>
          ))}
          <Text x={PLOT.left - 3} y={28} textAnchor="end" {...muted}>
            {plot.scale.top}
          </Text>
          <Text x={PLOT.left - 3} y={PLOT.bottom} textAnchor="end" {...muted}>
            {plot.scale.bottom}
          </Text>
          <Text x={right + 3} y={PLOT.bottom} textAnchor="start" {...muted}>
            {plot.scale.rain}
          </Text>
          {plot.distances.map(({ x, km, eta }) => (
            <G key={x}>
              <Text x={x} y={170} fontSize={8} fill={colors.text}>
                {km}
              </Text>
              <Text x={x} y={179} {...muted}>
                {eta}
              </Text>
            </G>
          ))}
        </G>
      </Svg>
    </View>
  );
}

/** A label that stays readable where it crosses the line. */
function LabelOnLine({ label: { x, y, text }, color }: { label: Label; color: string }) {
  // The text is drawn twice. The first copy has a thick outline in the card's colour, which
  // reaches 1.5 units beyond the letters and interrupts whatever lies beneath; the second puts the
  // coloured letters on top. In the opposite order the outline would cover the letters.
  const { card } = useColors();
  return (
    <G fontSize={9} fontWeight="bold">
      <Text x={x} y={y} fill={card} stroke={card} strokeWidth={3} strokeLinejoin="round">
        {text}
      </Text>
      <Text x={x} y={y} fill={color}>
        {text}
      </Text>
    </G>
  );
}
