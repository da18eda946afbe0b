import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { either } from '../../base/language.ts';
import type { IconName } from '../Icon.tsx';
import { spacing, useColors } from '../theme.tsx';
import { delayedFadeIn } from './delayedFadeIn.ts';
import { IconBadge } from './IconBadge.tsx';
import { Words } from './Words.tsx';

/** What a screen shows instead of its content. */

/** The name of a spinner for screen readers. */
export const loadingName = () => either('Loading…', 'Chargement…');

/** Shown while the content loads. Add `text` if that may take long. */
export function LoadingFace({ text }: { text?: string }) {
  const colors = useColors();
  return (
    <View style={[styles.middle, delayedFadeIn]}>
      <ActivityIndicator
        size={text ? 'large' : 'small'}
        color={colors.primary}
        aria-label={text ? undefined : loadingName()}
      />
      {text && (
        <Words tone="muted" align="center">
          {text}
        </Words>
      )}
    </View>
  );
}

interface EmptyFaceProps {
  icon: IconName;
  title: string;
  /** How to add something. */
  hint?: string;
  /** A button that adds something. */
  children?: ReactNode;
}

export const EmptyFace = ({ icon, title, hint, children }: EmptyFaceProps) => (
  <View style={styles.middle}>
    <IconBadge icon={icon} size={72} />
    <Words as="title" align="center">
      {title}
    </Words>
    {hint && (
      <Words tone="muted" align="center" style={styles.hint}>
        {hint}
      </Words>
    )}
    {children}
  </View>
);

const styles = StyleSheet.create({
  middle: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 12,
    padding: spacing.large,
  },
  hint: { maxWidth: 480 },
});
