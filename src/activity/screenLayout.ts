import { useWindowDimensions } from 'react-native';

/** The screen's own header. */
const HEADER = 56;
/** What the headline figures below the map need, or a chart: on a low window the map gives way. */
const ROOM_FOR_FIGURES = 390;
const LEAST_MAP = 200;
/** Below it the map has no room for words. */
const LOW_WINDOW = 700;

/** How an activity's map and what is told of it share the screen. */
export function useScreenLayout() {
  const { width, height } = useWindowDimensions();
  const isWide = width > height && width >= 640;
  const mapHeight = Math.round(Math.max(LEAST_MAP, Math.min(height * 0.44, height - ROOM_FOR_FIGURES)));
  return {
    /** Side by side. */
    isWide,
    isLow: height < LOW_WINDOW,
    /** With the replay's buttons; where they stand one below the other. */
    mapHeight,
    panelsWidth: isWide ? Math.min(560, Math.round(width * 0.5)) : width,
    panelsHeight: height - HEADER - (isWide ? 0 : mapHeight),
  };
}
