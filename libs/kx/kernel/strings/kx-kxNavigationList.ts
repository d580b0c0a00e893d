/**
 * English texts for a navigation list: overflow, selection, removal, higher levels and reordering
 * by touch.
 */
export const strings = {
  overflowItemLabel: 'More',
  selectedLabel: 'Selected',
  labelRemove: 'Remove',
  removeCueText: 'Press Delete to remove.',
  hierMenuBtnLabel: 'Higher levels',
  previousIcon: 'Previous',
  accessibleReorderTouchInstructionText: 'Double-tap and hold to move.',
};
