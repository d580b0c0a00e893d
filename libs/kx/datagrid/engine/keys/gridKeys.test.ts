/*
 * Pins down which action each key press yields in a given grid state, and where a run of filled
 * cells ends. The cases write a key press as a short string, which is parsed and passed to
 * `getAction` together with a context. The contexts extend one read-only baseline by spreading, so
 * a case names just the settings that matter to it.
 */
import { expect, it } from 'vitest';
import { getAction, type KeyAction, type KeyContext, type KeyPress } from './gridKeys.ts';
import { findRunEdge } from './runEdge.ts';

const readOnlyGrid: KeyContext = {
  cellOrHeader: 'cell',
  isLabel: false,
  readOnly: true,
  currentMode: 'navigation',
  activeMove: false,
  rowMove: false,
  columnSort: false,
  rowSort: false,
  selection: true,
  multipleSelection: true,
  expandCollapse: undefined,
  cutCells: false,
  copyCells: false,
  pasteCells: false,
  fill: false,
};
/**
 * With `readOnly` off, Tab, Delete and typed characters yield actions on a cell, and Escape leaves
 * the editable state.
 */
const editableGrid = { ...readOnlyGrid, readOnly: false };
/**
 * Row moves are on as well, so that Ctrl+X shows that cutting cells takes precedence over cutting
 * a row.
 */
const gridWithTransfer = {
  ...readOnlyGrid,
  rowMove: true,
  cutCells: true,
  copyCells: true,
  pasteCells: true,
  fill: true,
};
const gridWithRowMove = { ...readOnlyGrid, rowMove: true };
const columnHeader: KeyContext = { ...readOnlyGrid, cellOrHeader: 'column' };

/** Parses a string such as "Shift Ctrl a". */
function press(keys: string): KeyPress {
  // Splits at a space only if a character follows, so that a trailing space survives as the key
  // itself: "Shift" plus two spaces gives "Shift" and " ".
  const parts = keys.split(/ (?=.)/);
  const has = (name: string) => parts.includes(name);
  const key = parts.at(-1) ?? '';
  // The field flags stay unset. That's why ArrowLeft during data entry gives undefined in the
  // table below, but FOCUS_LEFT in the test that sets `isInSingleLineField`.
  return { key, shiftKey: has('Shift'), altKey: has('Alt'), isMeta: has('Ctrl'), isRtl: has('rtl') };
}

// Undefined means that the browser keeps the key. Tab moves right if Shift and rtl are both on or
// both off, so "rtl Tab" gives FOCUS_LEFT.
it.each<readonly [string, KeyContext, KeyAction | undefined]>([
  ['ArrowLeft', readOnlyGrid, 'FOCUS_LEFT'],
  ['Ctrl ArrowDown', readOnlyGrid, 'FOCUS_DOWN_NON_EMPTY_CELL'],
  ['Ctrl ArrowDown', columnHeader, 'FOCUS_DOWN'],
  ['Shift ArrowUp', readOnlyGrid, 'SELECT_EXTEND_UP'],
  ['Shift ArrowUp', { ...readOnlyGrid, multipleSelection: false }, 'FOCUS_UP'],
  ['Ctrl Alt ArrowLeft', readOnlyGrid, 'FOCUS_ROW_HEADER'],
  ['rtl Ctrl Alt ArrowLeft', readOnlyGrid, 'FOCUS_ROW_END_HEADER'],
  // Browsers use it to go back.
  ['Alt ArrowLeft', readOnlyGrid, undefined],
  ['Enter', readOnlyGrid, 'EDITABLE'],
  ['Enter', editableGrid, 'EDIT'],
  ['Enter', { ...columnHeader, columnSort: true }, 'SORT'],
  ['Enter', { ...columnHeader, columnSort: true, expandCollapse: 'collapsed' }, 'EXPAND'],
  ['a', readOnlyGrid, undefined],
  ['a', editableGrid, 'DATA_ENTRY'],
  ['Delete', editableGrid, 'DATA_ENTRY'],
  ['Delete', readOnlyGrid, undefined],
  ['Ctrl a', editableGrid, 'SELECT_ALL'],
  ['Ctrl r', readOnlyGrid, undefined],
  ['Ctrl r', gridWithTransfer, 'FILL'],
  ['Ctrl x', gridWithTransfer, 'CUT_CELLS'],
  ['Ctrl x', gridWithRowMove, 'CUT'],
  ['Ctrl v', gridWithRowMove, undefined],
  ['Ctrl v', { ...gridWithRowMove, activeMove: true }, 'PASTE'],
  ['Ctrl x', { ...gridWithRowMove, cellOrHeader: 'column' }, undefined],
  ['Escape', { ...editableGrid, activeMove: true }, 'CANCEL_REORDER'],
  ['Escape', editableGrid, 'EXIT_EDITABLE'],
  ['Escape', readOnlyGrid, undefined],
  ['Tab', readOnlyGrid, undefined],
  ['rtl Tab', editableGrid, 'FOCUS_LEFT'],
  ['Shift Tab', { ...editableGrid, currentMode: 'actionable' }, 'TAB_PREV_IN_CELL'],
  ['Shift Tab', { ...editableGrid, currentMode: 'edit' }, 'FOCUS_LEFT'],
  ['Enter', { ...editableGrid, currentMode: 'edit' }, 'FOCUS_DOWN'],
  ['ArrowLeft', { ...editableGrid, currentMode: 'dataEntry' }, undefined],
  ['F2', { ...editableGrid, currentMode: 'dataEntry' }, 'EXIT_DATA_ENTRY'],
])('the key %s triggers the action that fits the state of the grid (case %#)', (keys, context, action) => {
  expect(getAction(press(keys), context)).toBe(action);
});

it('arrow keys leave a cell while the user overwrites it, but not while the user edits its existing text', () => {
  const press = { key: 'ArrowLeft', isInSingleLineField: true };
  const modes = ['dataEntry', 'edit'] as const;
  expect(modes.map((currentMode) => getAction(press, { ...editableGrid, currentMode }))).toEqual([
    'FOCUS_LEFT',
    undefined,
  ]);
});

it('leaves the Enter key to fields with several lines', () => {
  expect(
    getAction({ key: 'Enter', isInMultiLineField: true }, { ...editableGrid, currentMode: 'edit' }),
  ).toBeUndefined();
});

// From index 2, the search skips the empty cells 3 and 4 and stops at 5. From 5, cell 6 is no edge
// because its next neighbor is unknown rather than empty.
it.each([
  // Filled cells are marked with x. Cells beyond the end are unknown.
  ['xxx..xx', 0, 1, 2],
  ['xxx..xx', 1, 1, 2],
  ['xxx..xx', 2, 1, 5],
  ['xxx..xx', 5, 1, undefined],
  ['xxx..xx', 6, -1, 5],
  ['xxx..xx', 5, -1, 2],
  ['xxxx', 0, 1, undefined],
] as const)('finds the edge of filled cells in %s from index %i', (line, from, step, edge) => {
  // Must return undefined beyond either end, since `findRunEdge` stops only there. With false, a
  // search without an edge would never end.
  const isFilled = (index: number) => (index in [...line] ? line[index] === 'x' : undefined);
  expect(findRunEdge(from, step, isFilled)).toBe(edge);
});
