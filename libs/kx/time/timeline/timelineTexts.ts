/** English defaults. Applications replace them with the option `translations`. */
export const strings = {
  componentName: 'Timeline',
  labelDataVisualization: 'Data visualization',
  labelAndValue: '{0}: {1}',
  labelClearSelection: 'Clear selection',
  labelNoData: 'No data to display',
  labelInvalidData: 'The dates can’t be shown',
  labelSeries: 'Series',

  labelTitle: 'Title',
  labelDescription: 'Description',
  labelDate: 'Date',
  labelStart: 'Start',
  labelEnd: 'End',

  stateSelected: 'Selected',
  stateUnselected: 'Not selected',
  accessibleContainsControls: 'Has controls, press F2 to go to them',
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
    'The arrows change when, page up and page down the step. Enter drops it, Escape calls it off',
  itemMoveSelectionInfo: 'With {0} more',
  itemMoveFinalized: 'Moved',
  itemMoveCancelled: 'Not moved',
  itemResizeStartInitiated: 'Changing the start',
  itemResizeEndInitiated: 'Changing the end',
  itemResizeInitiatedInstruction:
    'The arrows change it, page up and page down the step. Enter keeps it, Escape calls it off',
  itemResizeSelectionInfo: 'With {0} more',
  itemResizeFinalized: 'Changed',
  itemResizeCancelled: 'Not changed',
} as const;
