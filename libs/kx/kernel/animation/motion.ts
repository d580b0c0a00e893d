/** Whether the user prefers reduced motion. Animations then have to show their end immediately. */
export const isMotionReduced = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;
