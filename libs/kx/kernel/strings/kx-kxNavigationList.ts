export const strings = {
  overflowItemLabel: 'More',
  selectedLabel: 'Selected',
  labelRemove: 'Remove',
  removeCueText: 'Can be removed with the Delete key.',
  hierMenuBtnLabel: 'Levels above',
  previousIcon: 'Back',
  accessibleReorderTouchInstructionText: 'Tap twice and hold to move it.',
};
