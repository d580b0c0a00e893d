/** English defaults. Applications replace them with the option `translations`. */
export const strings = {
  componentName: 'Gantt chart',
  labelDataVisualization: 'Data visualization',
  labelAndValue: '{0}: {1}',
  labelClearSelection: 'Clear selection',
  labelNoData: 'Nothing to show',
  labelInvalidData: 'The dates can’t be shown',

  labelRow: 'Row',
  labelLevel: 'Level',
  labelLabel: 'Task',
  labelDate: 'Date',
  labelStart: 'Start',
  labelEnd: 'End',
  labelBaselineDate: 'Planned for',
  labelBaselineStart: 'Planned start',
  labelBaselineEnd: 'Planned end',
  labelOvertimeStart: 'Overtime from',
  labelOvertimeEnd: 'Overtime until',
  labelDowntimeStart: 'Downtime from',
  labelDowntimeEnd: 'Downtime until',
  labelProgress: 'Progress',
  labelAttribute: 'Note',

  stateSelected: 'Selected',
  stateUnselected: 'Not selected',
  stateExpanded: 'Expanded',
  stateCollapsed: 'Collapsed',

  accessibleTaskTypeMilestone: 'Milestone',
  accessibleTaskTypeSummary: 'Summary',
  accessibleDurationDays: 'Duration in days: {0}',
  accessibleDurationHours: 'Duration in hours: {0}',
  accessiblePredecessorInfo: 'Predecessors: {0}',
  accessibleSuccessorInfo: 'Successors: {0}',
  accessibleDependencyInfo: '{0}: {1} to {2}',
  finishStartDependencyAriaDesc: 'Starts when the other ends',
  finishFinishDependencyAriaDesc: 'Ends when the other ends',
  startStartDependencyAriaDesc: 'Starts when the other starts',
  startFinishDependencyAriaDesc: 'Ends when the other starts',

  taskMoveInitiated: 'Moving the task',
  taskMoveInitiatedInstruction:
    'Use the left and right arrow keys to change the time, and up and down to change the row. Page Up and Page Down change the size of the steps. Press Enter to drop the task, or Escape to cancel',
  taskMoveSelectionInfo: 'Plus {0} more',
  taskMoveFinalized: 'Moved',
  taskMoveCancelled: 'Move canceled',
  taskResizeStartInitiated: 'Changing the start',
  taskResizeEndInitiated: 'Changing the end',
  taskResizeInitiatedInstruction:
    'Use the left and right arrow keys to change the time. Page Up and Page Down change the size of the steps. Press Enter to confirm, or Escape to cancel',
  taskResizeSelectionInfo: 'Plus {0} more',
  taskResizeFinalized: 'Changed',
  taskResizeCancelled: 'Change canceled',
  taskResizeStartHandle: 'Drag to change the start',
  taskResizeEndHandle: 'Drag to change the end',

  tooltipZoomIn: 'Zoom in',
  tooltipZoomOut: 'Zoom out',
} as const;

/**
 * The keys come from `strings`, so a text added there is at once required here, and a removed one
 * breaks its uses at compile time. The values are widened to `string` on purpose: `as const` gives
 * each default its literal type, and with `typeof strings` alone, only the exact English text
 * `'Row'` would fit `labelRow`. The compiler therefore checks that no key is missing, but not what
 * a text contains. A replacement for `labelAndValue` that drops `{1}` still compiles, so
 * placeholders have to be compared by hand when a default changes. `Readonly` stops assignments to
 * single texts through this type.
 */
export type GanttTexts = Readonly<Record<keyof typeof strings, string>>;
