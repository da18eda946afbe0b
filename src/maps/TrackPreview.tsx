import { type SyntheticEvent, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, Text, View } from 'react-native';
import { Circle, G, Path, Svg } from 'react-native-svg';
import { t } from '../app/texts/texts.ts';
import { textSize, useColors, useThemeMode } from '../app/theme.tsx';
import { oldTile } from '../phone/webPageImages.ts';
import { type MapProviderKey, mapProviderOf, tileUrl, useMapProvider } from './mapProvider.ts';
import { centeredPointMosaic, fitBoundsMosaic, type PreviewPoint, type TileMosaic } from './tileMosaic.ts';
import { TRACK_COLOR } from './trackColor.ts';

interface TrackPreviewProps {
  points: readonly PreviewPoint[];
  height?: number;
  /** Saves measuring where the width is known. */
  width?: number;
  /** Shows only one marker, at the first point. */
  markerOnly?: boolean;
  /** Shows a marker at each point. Takes precedence over `markerOnly`. */
  multiMarker?: boolean;
  /** Makes the height follow from the points. */
  variableHeight?: boolean;
  /** The largest height in that case. */
  maxHeight?: number;
}

type PreviewKind = 'track' | 'marker' | 'markers' | 'none';

/** A still picture of a track or of places on the map. */
export function TrackPreview({
  points,
  height = 100,
  width: givenWidth,
  markerOnly = false,
  multiMarker = false,
  variableHeight = false,
  maxHeight,
}: TrackPreviewProps) {
  const colors = useColors();
  const provider = useMapProvider();
  const [measuredWidth, setWidth] = useState(0);
  const width = givenWidth ?? measuredWidth;
  const usable = points.filter(isOnEarth);
  const kind = kindOf(usable.length, markerOnly, multiMarker);

  if (kind === 'none') return <NoTrack height={height} />;
  const mosaic = width ? layOut(usable, kind, width, height, variableHeight, maxHeight) : undefined;
  return (
    <View
      onLayout={
        givenWidth === undefined
          ? ({ nativeEvent }: LayoutChangeEvent) => setWidth(Math.round(nativeEvent.layout.width))
          : undefined
      }
      style={[styles.box, { height: mosaic?.contentHeight ?? height, backgroundColor: colors.background }]}
    >
      {mosaic && (
        <>
          {provider && <Tiles mosaic={mosaic} provider={provider} />}
          <Overlay mosaic={mosaic} points={usable} kind={kind} />
          {provider && <Attribution mosaic={mosaic} provider={provider} />}
        </>
      )}
    </View>
  );
}

const isOnEarth = ({ lat, lon }: PreviewPoint): boolean =>
  Number.isFinite(lat) && Number.isFinite(lon) && Math.abs(lat) <= 90 && Math.abs(lon) <= 180;

export function kindOf(count: number, markerOnly: boolean, multiMarker: boolean): PreviewKind {
  if (count === 0) return 'none';
  if (multiMarker) return 'markers';
  return markerOnly || count === 1 ? 'marker' : 'track';
}

function layOut(
  points: readonly PreviewPoint[],
  kind: PreviewKind,
  width: number,
  height: number,
  variableHeight: boolean,
  maxAutoHeight?: number,
): TileMosaic {
  const [first] = points;
  if (first && (kind === 'marker' || points.length === 1)) {
    return centeredPointMosaic(first.lat, first.lon, width, height, kind === 'marker' ? 15 : 6);
  }
  return fitBoundsMosaic(points, width, variableHeight ? { maxAutoHeight } : { targetHeight: height });
}

/** The same filter as in `page/map.css`. */
const DARK_TILES = 'brightness(0.78) saturate(0.9)';

function Tiles({ mosaic, provider }: { mosaic: TileMosaic; provider: MapProviderKey }) {
  const { isDark } = useThemeMode();
  return mosaic.tiles.map(({ x, y, left, top, size }) => {
    const address = tileUrl(provider, mosaic.z, x, y);
    return (
      // A plain `img` shows many small pictures in a long list sooner than `Image`.
      <img
        key={address}
        src={address}
        alt=""
        draggable={false}
        decoding="async"
        loading="lazy"
        onError={showOld}
        style={{
          position: 'absolute',
          filter: isDark ? DARK_TILES : undefined,
          ...onWholePoints(left, top, size),
        }}
      />
    );
  });
}

/**
 * Replaces a tile that didn't load with an older copy. The tile is hidden meanwhile, because Safari would draw a frame
 * with a question mark.
 */
async function showOld({ currentTarget: image }: SyntheticEvent<HTMLImageElement>) {
  image.style.visibility = 'hidden';
  const content = await oldTile(image.src);
  if (!content) return;
  image.src = URL.createObjectURL(new Blob([content]));
  await image.decode().catch(() => {});
  URL.revokeObjectURL(image.src);
  image.style.visibility = 'visible';
}

/** Rounds a tile to whole display points. Fine lines would otherwise appear between the tiles. */
function onWholePoints(left: number, top: number, size: number) {
  const [x, y] = [Math.floor(left), Math.floor(top)];
  return { left: x, top: y, width: Math.ceil(left + size) - x, height: Math.ceil(top + size) - y };
}

interface OverlayProps {
  mosaic: TileMosaic;
  points: readonly PreviewPoint[];
  kind: PreviewKind;
}

function Overlay({ mosaic, points, kind }: OverlayProps) {
  const places = points.map(({ lat, lon, isStart }) => ({ ...mosaic.project(lat, lon), isStart }));
  return (
    <Svg
      aria-hidden
      width={mosaic.contentWidth}
      height={mosaic.contentHeight}
      style={{ position: 'absolute', left: 0, top: 0 }}
    >
      {kind === 'track' && <Track places={places} width={mosaic.contentHeight < SMALL_HEIGHT ? 4 : 6} />}
      {kind === 'marker' && (
        <Marker x={places[0]!.x} y={places[0]!.y} halo={16} disc={10} ringWidth={2.5} dot={4} />
      )}
      {kind === 'markers' &&
        places.map((place, at) => (
          <Marker key={`${at}:${place.x}`} x={place.x} y={place.y} halo={12} disc={7} ringWidth={2} dot={3} />
        ))}
    </Svg>
  );
}

/** Below this height the line is thinner, because a broad one would hide its own bends. */
const SMALL_HEIGHT = 120;

interface TrackProps {
  places: readonly { x: number; y: number; isStart?: boolean }[];
  width: number;
}

function Track({ places, width }: TrackProps) {
  const d = places
    .map(({ x, y, isStart }, at) => `${at && !isStart ? 'L' : 'M'}${x.toFixed(1)} ${y.toFixed(1)}`)
    .join('');
  return (
    <G fill="none" strokeLinecap="round" strokeLinejoin="round">
      <Path d={d} stroke="#ffffff" strokeWidth={width * 1.5} />
      <Path d={d} stroke={TRACK_COLOR} strokeWidth={width} />
    </G>
  );
}

interface MarkerProps {
  x: number;
  y: number;
  halo: number;
  disc: number;
  ringWidth: number;
  dot: number;
}

function Marker({ x, y, halo, disc, ringWidth, dot }: MarkerProps) {
  return (
    <G>
      <Circle cx={x} cy={y} r={halo} fill={TRACK_COLOR} fillOpacity={0.18} />
      <Circle cx={x} cy={y} r={disc} fill="#ffffff" stroke={TRACK_COLOR} strokeWidth={ringWidth} />
      <Circle cx={x} cy={y} r={dot} fill={TRACK_COLOR} />
    </G>
  );
}

/** Smaller pictures don't name the provider. The screen around them does. */
const ATTRIBUTION_FROM = { width: 240, height: 140 };

function Attribution({ mosaic, provider }: { mosaic: TileMosaic; provider: MapProviderKey }) {
  if (mosaic.contentWidth < ATTRIBUTION_FROM.width || mosaic.contentHeight < ATTRIBUTION_FROM.height)
    return null;
  return <Text style={styles.attribution}>{mapProviderOf(provider).attribution}</Text>;
}

function NoTrack({ height }: { height: number }) {
  const colors = useColors();
  return (
    <View style={[styles.box, styles.noTrack, { height, backgroundColor: colors.background }]}>
      <Svg aria-hidden width={30} height={30} viewBox="0 0 24 24">
        <G
          fill="none"
          stroke={colors.mutedText}
          strokeWidth={1.3}
          strokeLinecap="round"
          strokeLinejoin="round"
        >
          <Circle cx={17.5} cy={5} r={2} opacity={0.45} />
          <Path d="M3 20 8.5 12l4.5 4L21 9" opacity={0.3} />
        </G>
      </Svg>
      <Text style={[styles.noTrackText, { color: colors.mutedText }]}>{t.trackPreviewNoData}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: '100%', borderRadius: 12, overflow: 'hidden' },
  attribution: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    paddingHorizontal: 5,
    paddingVertical: 1,
    borderTopLeftRadius: 6,
    backgroundColor: '#FFFFFFB3',
    color: '#3A3D43',
    fontSize: 9,
  },
  noTrack: { alignItems: 'center', justifyContent: 'center', gap: 6 },
  noTrackText: { fontSize: textSize.caption, fontWeight: '600' },
});
