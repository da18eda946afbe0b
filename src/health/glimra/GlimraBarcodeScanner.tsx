/*
 * Passes on one barcode from the camera, trimmed, and ignores whatever is read after it.
 */
import { useRef } from 'react';
import { cornerRadius, useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { BarcodeCamera } from '../../phone/BarcodeCamera.tsx';

/** Reports the first barcode that the camera sees. */
export function GlimraBarcodeScanner({ onCode }: { onCode(code: string): void }) {
  const colors = useColors();
  // A ref changes at once, without waiting for a render, so a second read in the same moment is
  // dropped too. Nothing resets it: another code needs a new mount.
  const isDone = useRef(false);
  const read = (text: string) => {
    const code = text.trim();
    // Blank text doesn't use up the single report.
    if (!code || isDone.current) return;
    isDone.current = true;
    onCode(code);
  };
  return (
    <BarcodeCamera
      onRead={read}
      reason={either(
        'dravik uses the camera only to read a food barcode for your meal log.',
        'dravik n’utilise la caméra que pour lire le code-barres d’un aliment à noter.',
      )}
      frameColor={colors.success}
      style={{ height: 260, borderRadius: cornerRadius.small }}
    />
  );
}
