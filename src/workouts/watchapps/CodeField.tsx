/*
 * Wraps the shared field row for source code and compiled text. The caller's props are spread
 * first, so the settings that keep the keyboard from altering the text, and the style, can't be
 * overridden.
 */
import { StyleSheet, type TextInputProps } from 'react-native';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row } from '../../app/kit/layout.tsx';

interface CodeFieldProps extends TextInputProps {
  caption: string;
  height: number;
}

/** A field for several lines of text that is meant for a machine. */
export const CodeField = ({ height, ...field }: CodeFieldProps) => (
  <Row>
    <FieldRow
      {...field}
      multiline
      spellCheck={false}
      autoCorrect={false}
      autoCapitalize="none"
      style={[styles.code, { height }]}
    />
  </Row>
);

const styles = StyleSheet.create({
  code: { fontFamily: 'monospace', fontSize: 12, lineHeight: 16, textAlignVertical: 'top' },
});
