/**
 * English tooltips that mark a label's help and required state.
 */
export const strings = {
  tooltipHelp: 'Help',
  tooltipRequired: 'Required',
};
