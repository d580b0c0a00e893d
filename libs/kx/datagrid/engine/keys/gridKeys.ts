import type { HeaderAxis } from '../../contexts.ts';

type Side = 'LEFT' | 'RIGHT' | 'UP' | 'DOWN';

/** Actions that keys can trigger in a grid. */
export type KeyAction =
  | 'ACTIONABLE'
  | 'EXIT_ACTIONABLE'
  | 'TAB_NEXT_IN_CELL'
  | 'TAB_PREV_IN_CELL'
  | 'EDITABLE'
  | 'EXIT_EDITABLE'
  | 'DATA_ENTRY'
  | 'EXIT_DATA_ENTRY'
  | 'EDIT'
  | 'EXIT_EDIT'
  | 'CANCEL_EDIT'
  | 'NO_OP'
  | `FOCUS_${Side}`
  | `FOCUS_${Side}_NON_EMPTY_CELL`
  | 'FOCUS_ROW_FIRST'
  | 'FOCUS_ROW_LAST'
  | 'FOCUS_COLUMN_FIRST'
  | 'FOCUS_COLUMN_LAST'
  | 'FOCUS_COLUMN_HEADER'
  | 'FOCUS_COLUMN_END_HEADER'
  | 'FOCUS_ROW_HEADER'
  | 'FOCUS_ROW_END_HEADER'
  | 'FOCUS_FIRST_CELL_IN_GRID'
  | 'FOCUS_LAST_CELL_IN_GRID'
  | 'READ_CELL'
  | 'SORT'
  | 'EXPAND'
  | 'COLLAPSE'
  | 'SELECT_DISCONTIGUOUS'
  | `SELECT_EXTEND_${Side}`
  | 'SELECT_ROW'
  | 'SELECT_COLUMN'
  | 'SELECT_ALL'
  | 'CUT'
  | 'CUT_CELLS'
  | 'COPY_CELLS'
  | 'CANCEL_REORDER'
  | 'PASTE'
  | 'PASTE_CELLS'
  | 'FILL';

export interface KeyPress {
  readonly key: string;
  readonly shiftKey?: boolean;
  readonly altKey?: boolean;
  /** True while the system's key for commands is pressed, such as Control. */
  readonly isMeta?: boolean;
  readonly isRtl?: boolean;
  /** True if the focus is in a plain field with a single line of text. */
  readonly isInSingleLineField?: boolean;
  /** True if the focus is in a field with several lines. */
  readonly isInMultiLineField?: boolean;
}

/** State of the grid when a key is pressed. */
export interface KeyContext {
  readonly cellOrHeader: 'cell' | HeaderAxis;
  readonly isLabel: boolean;
  /** True if cells can't be edited now, even if the user may switch to editing. */
  readonly readOnly: boolean;
  /** "actionable" while the focus is in the controls of a cell, "dataEntry" while typed text replaces the content. */
  readonly currentMode: 'navigation' | 'actionable' | 'edit' | 'dataEntry';
  /** True if a row was cut, or cells were cut or copied, and not pasted yet. */
  readonly activeMove: boolean;
  readonly rowMove: boolean;
  readonly columnSort: boolean;
  readonly rowSort: boolean;
  readonly selection: boolean;
  readonly multipleSelection: boolean;
  readonly expandCollapse: 'expanded' | 'collapsed' | undefined;
  readonly cutCells: boolean;
  readonly copyCells: boolean;
  readonly pasteCells: boolean;
  readonly fill: boolean;
}

const sides: Readonly<Record<string, Side>> = {
  ArrowLeft: 'LEFT',
  ArrowRight: 'RIGHT',
  ArrowUp: 'UP',
  ArrowDown: 'DOWN',
};

const opposite = { LEFT: 'RIGHT', RIGHT: 'LEFT', UP: 'UP', DOWN: 'DOWN' } as const;

const headerActions = {
  LEFT: 'FOCUS_ROW_HEADER',
  RIGHT: 'FOCUS_ROW_END_HEADER',
  UP: 'FOCUS_COLUMN_HEADER',
  DOWN: 'FOCUS_COLUMN_END_HEADER',
} as const;

const getTabAction = ({ shiftKey, isRtl }: KeyPress): KeyAction =>
  Boolean(shiftKey) === Boolean(isRtl) ? 'FOCUS_RIGHT' : 'FOCUS_LEFT';

const isPlainKeyInField = ({ isInSingleLineField, shiftKey, altKey, isMeta }: KeyPress) =>
  isInSingleLineField && !(shiftKey || altKey || isMeta);

function getControlAction({ key, shiftKey }: KeyPress): KeyAction | undefined {
  if (key === 'Tab') return shiftKey ? 'TAB_PREV_IN_CELL' : 'TAB_NEXT_IN_CELL';
  return key === 'Escape' || key === 'F2' ? 'EXIT_ACTIONABLE' : undefined;
}

/** Handles keys while a cell is being edited. All other keys belong to the field. */
function getEditAction(press: KeyPress, { currentMode }: KeyContext): KeyAction | undefined {
  const { key, shiftKey, isInMultiLineField } = press;
  if (key === 'Escape') return 'CANCEL_EDIT';
  if (key === 'F2') return currentMode === 'edit' ? 'EXIT_EDIT' : 'EXIT_DATA_ENTRY';
  if (key === 'Tab') return getTabAction(press);
  const side = sides[key];
  // As in spreadsheets, arrow keys leave a cell that is being overwritten. After F2 or Enter, they move within the
  // text.
  if (side && currentMode === 'dataEntry' && isPlainKeyInField(press)) return `FOCUS_${side}`;
  if (key !== 'Enter' || isInMultiLineField) return undefined;
  return shiftKey ? 'FOCUS_UP' : 'FOCUS_DOWN';
}

function getArrowAction(side: Side, press: KeyPress, context: KeyContext): KeyAction | undefined {
  const { shiftKey, altKey, isMeta, isRtl } = press;
  const isCell = context.cellOrHeader === 'cell';
  if (altKey) return isMeta && isCell ? headerActions[isRtl ? opposite[side] : side] : undefined;
  if (shiftKey && context.multipleSelection && !context.isLabel) return `SELECT_EXTEND_${side}`;
  return isMeta && isCell ? `FOCUS_${side}_NON_EMPTY_CELL` : `FOCUS_${side}`;
}

function getCommandAction({ key }: KeyPress, context: KeyContext): KeyAction | undefined {
  const isInRow = !context.isLabel && !context.cellOrHeader.startsWith('column');
  switch (key.toLowerCase()) {
    case 'home':
      return 'FOCUS_FIRST_CELL_IN_GRID';
    case 'end':
      return 'FOCUS_LAST_CELL_IN_GRID';
    case 'a':
      return context.multipleSelection ? 'SELECT_ALL' : undefined;
    case ' ':
      return context.multipleSelection ? 'SELECT_COLUMN' : undefined;
    case 'x':
      if (context.cutCells) return 'CUT_CELLS';
      return context.rowMove && isInRow ? 'CUT' : undefined;
    case 'c':
      return context.copyCells ? 'COPY_CELLS' : undefined;
    case 'v':
      if (context.pasteCells) return 'PASTE_CELLS';
      return context.rowMove && context.activeMove && isInRow ? 'PASTE' : undefined;
    case 'd':
    case 'r':
      return context.fill ? 'FILL' : undefined;
    default:
      return undefined;
  }
}

function getHeaderAction(key: string, context: KeyContext): KeyAction | undefined {
  const isRow = context.cellOrHeader.startsWith('row');
  if (key === 'Home') return isRow ? 'FOCUS_COLUMN_FIRST' : 'FOCUS_ROW_FIRST';
  if (key === 'End') return isRow ? 'FOCUS_COLUMN_LAST' : 'FOCUS_ROW_LAST';
  if (key === 'F2') return 'ACTIONABLE';
  if (key === ' ' && !context.isLabel) return isRow ? 'SELECT_ROW' : 'SELECT_COLUMN';
  if (key !== 'Enter') return undefined;
  if (context.expandCollapse) return context.expandCollapse === 'expanded' ? 'COLLAPSE' : 'EXPAND';
  return context.columnSort || context.rowSort ? 'SORT' : 'ACTIONABLE';
}

function getCellAction(press: KeyPress, { readOnly, selection }: KeyContext): KeyAction | undefined {
  const { key, shiftKey, altKey } = press;
  switch (key) {
    case 'Home':
      return 'FOCUS_ROW_FIRST';
    case 'End':
      return 'FOCUS_ROW_LAST';
    case 'F2':
      return 'EDIT';
    case 'Enter':
      return readOnly ? 'EDITABLE' : 'EDIT';
    case 'Tab':
      return readOnly ? undefined : getTabAction(press);
    case ' ':
      // Space would otherwise scroll the page.
      return shiftKey && selection ? 'SELECT_ROW' : 'NO_OP';
    // The field opens with all of its text selected, and these keys delete it.
    case 'Backspace':
    case 'Delete':
    // Accent that is combined with the next letter.
    case 'Dead':
      return readOnly ? undefined : 'DATA_ENTRY';
    default:
      return key.length === 1 && !altKey && !readOnly ? 'DATA_ENTRY' : undefined;
  }
}

/** Returns the action of a key. Undefined if the browser should handle it as usual. */
export function getAction(press: KeyPress, context: KeyContext): KeyAction | undefined {
  const { key, shiftKey, altKey, isMeta } = press;
  if (context.currentMode === 'actionable') return getControlAction(press);
  if (context.currentMode !== 'navigation') return getEditAction(press, context);
  const side = sides[key];
  if (side) return getArrowAction(side, press, context);
  if (isMeta) return altKey ? undefined : getCommandAction(press, context);
  if (shiftKey && key === 'F2') return 'READ_CELL';
  if (shiftKey && key === 'F8') return context.multipleSelection ? 'SELECT_DISCONTIGUOUS' : undefined;
  if (altKey && key === 'PageUp') return 'FOCUS_COLUMN_FIRST';
  if (altKey && key === 'PageDown') return 'FOCUS_COLUMN_LAST';
  if (key === 'Escape') {
    if (context.activeMove) return 'CANCEL_REORDER';
    return context.readOnly ? undefined : 'EXIT_EDITABLE';
  }
  return context.cellOrHeader === 'cell' ? getCellAction(press, context) : getHeaderAction(key, context);
}
