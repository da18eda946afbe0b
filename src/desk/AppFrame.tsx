/*
 * Shows the app in an iframe that keeps the chosen device's size in CSS pixels, so that the app
 * lays itself out as on that device. A ResizeObserver measures the room around it, and the scale
 * follows from that. The scale goes both to the transform and to the size of the wrapper, since a
 * transform alone leaves the space taken in the layout unchanged.
 */
import { useEffect, useRef, useState } from 'react';
import { ON_DESK } from '../virtual/desk.ts';

export const frameKinds = [
  { id: 'phone', label: 'Phone', width: 412, height: 915 },
  { id: 'tablet', label: 'Tablet', width: 1024, height: 768 },
] as const;
export type FrameKind = (typeof frameKinds)[number]['id'];

/** The frame around the screen, on each side. */
const BEZEL = 12;

/** The app at a device's true size, scaled down as a whole when the window is too small. */
export function AppFrame({
  kind,
  onFrame,
}: {
  kind: FrameKind;
  onFrame(frame: HTMLIFrameElement | null): void;
}) {
  const { width, height } = frameKinds.find(({ id }) => id === kind)!;
  const [room, setRoom] = useState<{ width: number; height: number }>();
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => entry && setRoom(entry.contentRect));
    observer.observe(place.current!);
    return () => observer.disconnect();
  }, []);

  const [fullWidth, fullHeight] = [width + 2 * BEZEL, height + 2 * BEZEL];
  // At most 1, so a large window doesn't enlarge the app, and 0 until the room has been measured.
  // A phone takes 436 by 939 with its bezel; in a room of 800 by 600 the height decides, and the
  // scale is 600 / 939, about 0.64.
  const scale = room ? Math.min(1, room.width / fullWidth, room.height / fullHeight) : 0;
  return (
    <div className={`room ${kind}`} ref={place}>
      <div style={{ width: fullWidth * scale, height: fullHeight * scale }}>
        <iframe
          ref={onFrame}
          className="device"
          title="The app"
          name={ON_DESK}
          src="/"
          allow="camera; clipboard-read; clipboard-write"
          style={{ width, height, borderWidth: BEZEL, transform: `scale(${scale})` }}
        />
      </div>
    </div>
  );
}
