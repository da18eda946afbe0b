import { useWindowDimensions } from 'react-native';

/** The height of the screen's own header. */
const HEADER = 56;
/** The space below the map for the headline figures or a chart. In a low window, the map gets smaller for it. */
const ROOM_FOR_FIGURES = 390;
const LEAST_MAP = 200;
/** Below this height, the map's buttons have no words. */
const LOW_WINDOW = 700;

/** Divides the screen between an activity's map and its panels. */
export function useScreenLayout() {
  const { width, height } = useWindowDimensions();
  const isWide = width > height && width >= 640;
  const mapHeight = Math.round(Math.max(LEAST_MAP, Math.min(height * 0.44, height - ROOM_FOR_FIGURES)));
  return {
    /** Whether map and panels are side by side. */
    isWide,
    isLow: height < LOW_WINDOW,
    /** Includes the replay's buttons. Used when the panels are below the map. */
    mapHeight,
    panelsWidth: isWide ? Math.min(560, Math.round(width * 0.5)) : width,
    panelsHeight: height - HEADER - (isWide ? 0 : mapHeight),
  };
}
