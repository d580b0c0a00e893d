/**
 * English defaults. An application replaces them with the option `translations`, or for all charts in the translation
 * group "kx-kxChart".
 */
export const strings = {
  componentName: 'Chart',
  labelDataVisualization: 'Data visualization',
  labelAndValue: '{0}: {1}',
  labelNoData: 'Nothing to show',
  labelOther: 'Other',

  labelSeries: 'Series',
  labelGroup: 'Group',
  labelDate: 'Date',
  labelValue: 'Value',
  labelTargetValue: 'Target',
  labelPercentage: 'Share',
  labelX: 'X',
  labelY: 'Y',
  labelZ: 'Z',
  labelOpen: 'Open',
  labelClose: 'Close',
  labelHigh: 'High',
  labelLow: 'Low',
  labelVolume: 'Volume',
  labelQ1: 'First quartile',
  labelQ2: 'Median',
  labelQ3: 'Third quartile',
  labelReference: 'Reference',

  stateSelected: 'Selected',
  stateUnselected: 'Not selected',
  stateDrillable: 'Opens details',
  stateHidden: 'Hidden',
  stateVisible: 'Shown',
  stateExpanded: 'Expanded',
  stateCollapsed: 'Collapsed',

  tooltipSelect: 'Select by dragging',
  tooltipPan: 'Move',
  tooltipZoom: 'Zoom',
  tooltipExpand: 'Expand',
  tooltipCollapse: 'Collapse',
} as const;
