/** The look of a spinner that shows only when the wait gets long: most things come sooner. */
export const comesLate = {
  animationKeyframes: { '0%': { opacity: 0 }, '100%': { opacity: 1 } },
  animationDelay: '200ms',
  animationDuration: '150ms',
  animationFillMode: 'both',
} as const;
