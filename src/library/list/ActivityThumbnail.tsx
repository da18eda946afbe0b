import { useEffect, useState } from 'react';
import { View } from 'react-native';
import type { TrackPlace } from '../../base/geodesy.ts';
import { TrackPreview } from '../../maps/TrackPreview.tsx';
import { knownThumbnail, loadThumbnail } from '../outings/thumbnails.ts';

interface ActivityThumbnailProps {
  gpxPath: string;
  height?: number;
  width?: number;
}

/** The activity's track on a map; empty space until it has been read. */
export function ActivityThumbnail({ gpxPath, height = 90, width }: ActivityThumbnailProps) {
  const points = useThumbnail(gpxPath);
  return points ? (
    <TrackPreview points={points} height={height} width={width} />
  ) : (
    <View style={{ height }} />
  );
}

function useThumbnail(gpxPath: string): readonly TrackPlace[] | undefined {
  const [read, setRead] = useState<{ gpxPath: string; points: readonly TrackPlace[] }>();
  const known = knownThumbnail(gpxPath);
  useEffect(() => {
    if (knownThumbnail(gpxPath)) return;
    let isShown = true;
    loadThumbnail(gpxPath, () => isShown).then((points) => {
      if (isShown) setRead({ gpxPath, points });
    });
    return () => {
      isShown = false;
    };
  }, [gpxPath]);
  return known ?? (read?.gpxPath === gpxPath ? read.points : undefined);
}
