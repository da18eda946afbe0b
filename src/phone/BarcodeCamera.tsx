import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { texts } from './browser/texts.ts';

interface BarcodeCameraProps {
  /** Called once for each code that comes into view. */
  onRead(code: string): void;
  /** What the camera is for. Shown while the browser asks whether the app may use it. */
  reason: string;
  /** The colour of the lines that show where to hold the code. */
  frameColor: string;
  style?: StyleProp<ViewStyle>;
}

const READ_EVERY_MS = 120;
const WIDTH = 960;

/** Shows the camera's picture and reads product barcodes in it. */
export function BarcodeCamera({ onRead, reason, frameColor, style }: BarcodeCameraProps) {
  const video = useRef<HTMLVideoElement>(null);
  const [caption, setCaption] = useState(texts.cameraStarts);
  const [isReading, setReading] = useState(false);
  const [isAsked, setAsked] = useState(false);
  const latest = useRef(onRead);
  latest.current = onRead;

  useEffect(() => {
    let isOpen = true;
    let stream: MediaStream | undefined;
    const run = async () => {
      const permission = await navigator.permissions?.query({ name: 'camera' }).catch(() => null);
      if (!isOpen) return;
      setAsked(permission?.state === 'prompt');
      stream = await navigator.mediaDevices
        .getUserMedia({ video: { facingMode: 'environment', width: { ideal: 1280 } } })
        .finally(() => isOpen && setAsked(false));
      const picture = video.current;
      if (!isOpen || !picture) return;
      picture.srcObject = stream;
      await picture.play();
      setReading(true);
      setCaption(texts.pointAtBarcode);
      const { readBarcodes } = await import('./browser/barcodes.ts');
      const pen = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
      let last = '';
      while (isOpen) {
        const [code] = await readBarcodes(frameOf(picture, pen));
        if (isOpen && code && code !== last) latest.current(code);
        last = code ?? last;
        await new Promise((resolve) => setTimeout(resolve, READ_EVERY_MS));
      }
    };
    const end = () => {
      for (const track of stream?.getTracks() ?? []) track.stop();
    };
    run()
      .catch((error) => {
        if (!isOpen) return;
        setReading(false);
        setCaption(explain(error));
      })
      .finally(end);
    return () => {
      isOpen = false;
      end();
    };
  }, []);

  return (
    <View style={[styles.box, style]}>
      <video ref={video} muted playsInline style={videoStyle} />
      {isReading && (
        <View style={[styles.frame, { borderColor: frameColor }]}>
          <View style={{ height: 2, backgroundColor: frameColor }} />
        </View>
      )}
      {isAsked && <Text style={styles.reason}>{reason}</Text>}
      <Text role="status" style={styles.caption}>
        {caption}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { backgroundColor: '#000000', justifyContent: 'flex-end', overflow: 'hidden' },
  frame: {
    position: 'absolute',
    top: '20%',
    bottom: '25%',
    left: '12%',
    right: '12%',
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: 12,
  },
  reason: { margin: 'auto', maxWidth: 300, padding: 10, color: '#FFFFFF', textAlign: 'center' },
  caption: { padding: 10, color: '#FFFFFF', backgroundColor: '#00000080', textAlign: 'center' },
});

const videoStyle: CSSProperties = {
  position: 'absolute',
  width: '100%',
  height: '100%',
  objectFit: 'cover',
};

function explain(error: unknown): string {
  const name = error instanceof Error ? error.name : '';
  if (name === 'NotAllowedError' || name === 'SecurityError') return texts.cameraRefused;
  // The second name is Safari's. Pages over plain http can't use a camera at all.
  const isMissing = name === 'NotFoundError' || name === 'OverconstrainedError' || error instanceof TypeError;
  return isMissing ? texts.noCamera : texts.cameraFailed;
}

function frameOf(video: HTMLVideoElement, pen: CanvasRenderingContext2D): ImageData {
  const scale = Math.min(1, WIDTH / video.videoWidth);
  const width = Math.round(video.videoWidth * scale);
  const height = Math.round(video.videoHeight * scale);
  Object.assign(pen.canvas, { width, height });
  pen.drawImage(video, 0, 0, width, height);
  return pen.getImageData(0, 0, width, height);
}
