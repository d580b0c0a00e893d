/** English defaults. Applications replace them with the option `translations`. */
export const strings = {
  componentName: 'Timeline',
  labelDataVisualization: 'Data visualization',
  labelAndValue: '{0}: {1}',
  labelClearSelection: 'Clear selection',
  labelNoData: 'Nothing to show',
  labelInvalidData: 'The dates can’t be shown',
  labelSeries: 'Series',

  labelTitle: 'Title',
  labelDescription: 'Description',
  labelDate: 'Date',
  labelStart: 'Start',
  labelEnd: 'End',

  stateSelected: 'Selected',
  stateUnselected: 'Not selected',
  accessibleContainsControls: 'Contains controls. Press F2 to use them',
  accessibleItemStart: 'Starts {0}.',
  accessibleItemEnd: 'Ends {0}.',
  accessibleItemTitle: '{0}.',
  accessibleItemDesc: '{0}.',

  tooltipZoomIn: 'Zoom in',
  tooltipZoomOut: 'Zoom out',
  labelAccNavPreviousPage: 'Previous page',
  labelAccNavNextPage: 'Next page',
  navArrowDisabledState: 'Disabled',

  itemMoveInitiated: 'Moving the item',
  itemMoveInitiatedInstruction:
    'Use the arrow keys to change the time. Page Up and Page Down change the size of the steps. Press Enter to drop the item, or Escape to cancel',
  itemMoveSelectionInfo: 'Plus {0} more',
  itemMoveFinalized: 'Moved',
  itemMoveCancelled: 'Move canceled',
  itemResizeStartInitiated: 'Changing the start',
  itemResizeEndInitiated: 'Changing the end',
  itemResizeInitiatedInstruction:
    'Use the arrow keys to change the time. Page Up and Page Down change the size of the steps. Press Enter to confirm, or Escape to cancel',
  itemResizeSelectionInfo: 'Plus {0} more',
  itemResizeFinalized: 'Changed',
  itemResizeCancelled: 'Change canceled',
} as const;
