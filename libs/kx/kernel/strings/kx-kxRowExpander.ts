/**
 * English texts for a row's level, position and expansion state.
 */
export const strings = {
  accessibleLevelDescription: 'Level {level}',
  accessibleRowDescription: 'Level {level}, row {num} of {total}',
  accessibleStateCollapsed: 'collapsed',
  accessibleStateExpanded: 'expanded',
};
