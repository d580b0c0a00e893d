export const state = {
  /**
   * Default build level. "production" would print the type of every dispatched action to the console, if there is a
   * process environment.
   */
  BUILD_LEVEL_DEBUG: 'development',
} as const;
