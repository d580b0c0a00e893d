/** From so many points on, markers are left out that nobody would see, and nothing is animated. */
export const FILTER_THRESHOLD_SCATTER_BUBBLE = 1000;
