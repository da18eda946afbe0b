/*
 * Guides the user through compiling outside the app: send the source, then bring the result back
 * by picking a file or pasting its text. The hand-off holds the source and whether it was copied,
 * and both ways back end in it. This component keeps only the text of a paste that isn't complete
 * yet.
 */
import { useState } from 'react';
import { Keyboard } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { CodeField } from './CodeField.tsx';
import { type CompiledApp, parseCompiledText } from './compiledApp.ts';
import type { CompilerHandOff } from './compilerHandOff.ts';

interface CompilerStepsProps {
  handOff: CompilerHandOff;
  /**
   * Called by the hand-off after a press, not during render, so the source may take time to build.
   */
  makeSource(): string | Promise<string>;
  /** Whether there is anything to compile. */
  canMake?: boolean;
  /** Used for a result without a name. */
  name: string;
}

/** Takes the user to the compiler site and back. */
export function CompilerSteps({ handOff, makeSource, canMake = true, name }: CompilerStepsProps) {
  // The source stays null until there is one to show, and the read-only field appears only then.
  const { source, isCopied } = useStore(handOff);
  return (
    <Stack gap={12}>
      <Words as="small" tone="muted">
        {t.intervalsCompilerNote}
      </Words>
      <Button label={t.intervalsGenerateBtn} disabled={!canMake} onPress={() => handOff.send(makeSource)} />
      {source !== null && (
        <CodeField
          caption={isCopied ? t.intervalsSourceCopiedLabel : t.intervalsSourceLabel}
          value={source}
          height={120}
          readOnly
          selectTextOnFocus
        />
      )}
      <Button label={t.intervalsImportBtn} variant="outline" onPress={() => handOff.pick(name)} />
      <CompiledPasteBox fallbackName={name} onCompiled={handOff.accept} />
    </Stack>
  );
}

interface CompiledPasteBoxProps {
  fallbackName: string;
  onCompiled(app: CompiledApp): void;
}

/** Accepts a pasted result as soon as it is complete. */
function CompiledPasteBox({ fallbackName, onCompiled }: CompiledPasteBoxProps) {
  const [text, setText] = useState('');
  const change = (next: string) => {
    // Parses the whole text on every change, so no button is needed to confirm a paste.
    const app = parseCompiledText(next, fallbackName);
    // Text that parses is cleared at once. Whatever remains in the box has therefore failed to
    // parse, which is why the problem below depends only on the text not being blank.
    setText(app ? '' : next);
    if (!app) return;
    Keyboard.dismiss();
    onCompiled(app);
  };
  return (
    <Stack gap={6}>
      <CodeField caption={t.compiledPasteLabel} value={text} height={64} onChangeText={change} />
      <Problem text={text.trim() && t.compiledPasteBad} />
    </Stack>
  );
}
