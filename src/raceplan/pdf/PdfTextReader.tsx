import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isRecord } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { WebPage } from '../../phone/WebPage.tsx';
import type { PdfTextResult } from './readPdf.ts';

interface PdfTextReaderProps {
  /** The whole file. */
  base64: string;
  /** Called once. */
  onDone(result: PdfTextResult): void;
}

const GIVE_UP_MS = 60_000;

/** Reads the text of one PDF file in a hidden page. Another file needs another reader. */
export function PdfTextReader({ base64, onDone }: PdfTextReaderProps) {
  const [html, setHtml] = useState('');
  const latestOnDone = useRef(onDone);
  latestOnDone.current = onDone;
  const [report] = useState(() => {
    let isDone = false;
    return (result: PdfTextResult) => {
      if (!isDone) latestOnDone.current(result);
      isDone = true;
    };
  });
  useEffect(() => {
    // Loaded only now, because it is larger than the rest of the planner and rarely needed.
    import('./pdfPage.ts?page').then(
      ({ default: script }) => setHtml(pageFor(base64, script)),
      (error) => report({ ok: false, error: String(error) }),
    );
  }, [base64, report]);
  useEffect(() => phone().clock.after(GIVE_UP_MS, () => report({ ok: false, error: 'timed out' })), [report]);
  return (
    <View style={styles.unseen} pointerEvents="none">
      {html !== '' && (
        <WebPage
          html={html}
          label=""
          onMessage={(text) => report(resultOf(text))}
          style={StyleSheet.absoluteFill}
        />
      )}
    </View>
  );
}

const pageFor = (base64: string, script: string) =>
  `<!doctype html><meta charset="utf-8"><script>window.pdfBase64=${JSON.stringify(base64)}</script><script>${script}</script>`;

function resultOf(text: string): PdfTextResult {
  try {
    const result: unknown = JSON.parse(text);
    if (isRecord(result)) return result as PdfTextResult;
  } catch {
    // Falls through to the error for all invalid answers.
  }
  return { ok: false, error: 'bad answer from the PDF reader' };
}

const styles = StyleSheet.create({
  unseen: { position: 'absolute', width: 1, height: 1, opacity: 0 },
});
