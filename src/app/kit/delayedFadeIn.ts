/** Styles for a spinner that appears only after a short wait, because most things load sooner. */
export const delayedFadeIn = {
  animationKeyframes: { '0%': { opacity: 0 }, '100%': { opacity: 1 } },
  animationDelay: '200ms',
  animationDuration: '150ms',
  animationFillMode: 'both',
} as const;
