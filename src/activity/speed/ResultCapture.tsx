/*
 * Turns a speed result into a PNG that is saved and offered for sharing. `start` analyses the file
 * again and sets `html`, which makes `ResultCapture` mount a hidden page. That page answers
 * through `onMessage` with the picture in base64, and `finish` then unmounts it and ends the busy
 * state. A timer covers a page that doesn't answer.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isCancel } from '../../app/errors.ts';
import { twoDigits } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { showToast } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { saveToDownloads, shareFile } from '../../phone/userFiles.ts';
import { WebPage } from '../../phone/WebPage.tsx';
import type { SpeedSessionStats } from './analyseSession.ts';
import { buildCaptureHtml, captureTrack } from './resultCard.ts';
import { analyse } from './sessionAnalysis.ts';
import { readRaw } from './sessionFile.ts';
import type { SpeedOptions } from './speedResults.ts';

/**
 * The wait starts when the page is given its HTML, so the analysis before it doesn't count.
 */
const GIVE_UP_MS = 30_000;

interface Capture {
  capturing: boolean;
  start(): void;
  /** The page that draws the card; null when it isn't needed. */
  html: string | null;
  onMessage(text: string): void;
}

/**
 * Makes a picture of the result that can be shared. This runs the full analysis, then draws the card in a hidden
 * page.
 */
export function useResultCapture(
  path: string,
  options: SpeedOptions,
  result: SpeedSessionStats | null,
  title: string,
  known: Partial<SpeedSessionStats>,
): Capture {
  const [capturing, setCapturing] = useState(false);
  const [html, setHtml] = useState<string | null>(null);
  // Keeps the drawn statistics until the page answers, since the file name needs their date.
  const drawn = useRef<SpeedSessionStats | null>(null);
  // Tells the asynchronous steps whether the component is still mounted. They check it before they
  // touch state or show the failure message.
  const isShown = useRef(true);
  const stopWaiting = useRef(() => {});
  useEffect(() => {
    // Set again here because React's Strict Mode runs the cleanup and then the effect once more in
    // development; the flag would otherwise stay false.
    isShown.current = true;
    return () => {
      isShown.current = false;
      stopWaiting.current();
    };
  }, []);

  const finish = () => {
    stopWaiting.current();
    if (!isShown.current) return;
    setHtml(null);
    setCapturing(false);
  };
  const giveUp = () => {
    if (isShown.current)
      showToast(either('The picture couldn’t be made.', 'L’image n’a pas pu être créée.'), true);
    finish();
  };
  const start = async () => {
    // Ignores a second press while a picture is being made, and a press before there is a result.
    if (capturing || !result) return;
    setCapturing(true);
    try {
      const { raw } = await readRaw(path);
      const full = await analyse(raw, result.windDir, false, path, options);
      // Values in `known` win over those of the new analysis. If the analysis gives nothing, the
      // card shows the result already at hand.
      drawn.current = full ? { ...full, ...known } : result;
      // The analysis can outlast the screen. Without this check, a timer would start after the
      // cleanup that should stop it.
      if (!isShown.current) return;
      setHtml(buildCaptureHtml(drawn.current, captureTrack(raw), title));
      stopWaiting.current = phone().clock.after(GIVE_UP_MS, giveUp);
    } catch {
      giveUp();
    }
  };
  const onMessage = async (text: string) => {
    setHtml(null);
    // Only a message with this prefix carries a picture; its four characters are cut off below.
    // Any other answer counts as a failure.
    if (!text.startsWith('PNG:')) return giveUp();
    await keepPicture(text.slice(4), drawn.current?.date).catch(() => {});
    finish();
  };
  return { capturing, start, html, onMessage };
}

/**
 * Uses local time, and adds 1 because `getMonth` counts from 0. A session on 5 March at 09:07
 * gives a name that ends in 0305_0907.png.
 */
function pictureName(date: number): string {
  const at = new Date(date);
  const day = `${at.getFullYear()}${twoDigits(at.getMonth() + 1)}${twoDigits(at.getDate())}`;
  return `dravik_speed_${day}_${twoDigits(at.getHours())}${twoDigits(at.getMinutes())}.png`;
}

async function keepPicture(base64: string, date: number | undefined): Promise<void> {
  const name = pictureName(date ?? phone().clock.now());
  const path = `${phone().files.caches}/${name}`;
  await phone().files.writeBase64(path, base64);
  // A failed save, other than a cancelled one, still leads to the share dialog, so the picture can
  // be kept in another way.
  const isSaved = await saveToDownloads(path, name, 'image/png').then(
    () => true,
    (error) => {
      // If the user cancels the save dialog, the share dialog mustn't follow.
      if (isCancel(error)) throw error;
      return false;
    },
  );
  if (isSaved)
    showToast(
      either(`Picture saved to Downloads: ${name}`, `Image enregistrée dans Téléchargements : ${name}`),
      true,
    );
  await shareFile(path, 'image/png', isSaved);
}

/** The page that draws the card. It must exist, but it is invisible and can't be touched. */
export function ResultCapture({ capture }: { capture: Capture }) {
  if (!capture.html) return null;
  return (
    <View aria-hidden pointerEvents="none" style={styles.hidden}>
      <WebPage html={capture.html} label="" onMessage={capture.onMessage} style={styles.page} />
    </View>
  );
}

const styles = StyleSheet.create({
  hidden: { position: 'absolute', width: 4, height: 4, opacity: 0, overflow: 'hidden' },
  page: { width: 4, height: 4 },
});
