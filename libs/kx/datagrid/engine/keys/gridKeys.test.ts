import { expect, it } from 'vitest';
import { getAction, type KeyAction, type KeyContext, type KeyPress } from './gridKeys.ts';
import { findRunEdge } from './runEdge.ts';

const reading: KeyContext = {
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
const writing = { ...reading, readOnly: false };
const cells = { ...reading, rowMove: true, cutCells: true, copyCells: true, pasteCells: true, fill: true };
const rows = { ...reading, rowMove: true };
const columnHeader: KeyContext = { ...reading, cellOrHeader: 'column' };

/** Parses a string such as "Shift Ctrl a". */
function press(keys: string): KeyPress {
  const parts = keys.split(/ (?=.)/);
  const has = (name: string) => parts.includes(name);
  const key = parts.at(-1) ?? '';
  return { key, shiftKey: has('Shift'), altKey: has('Alt'), isMeta: has('Ctrl'), isRtl: has('rtl') };
}

it.each<readonly [string, KeyContext, KeyAction | undefined]>([
  ['ArrowLeft', reading, 'FOCUS_LEFT'],
  ['Ctrl ArrowDown', reading, 'FOCUS_DOWN_NON_EMPTY_CELL'],
  ['Ctrl ArrowDown', columnHeader, 'FOCUS_DOWN'],
  ['Shift ArrowUp', reading, 'SELECT_EXTEND_UP'],
  ['Shift ArrowUp', { ...reading, multipleSelection: false }, 'FOCUS_UP'],
  ['Ctrl Alt ArrowLeft', reading, 'FOCUS_ROW_HEADER'],
  ['rtl Ctrl Alt ArrowLeft', reading, 'FOCUS_ROW_END_HEADER'],
  // Browsers use it to go back.
  ['Alt ArrowLeft', reading, undefined],
  ['Enter', reading, 'EDITABLE'],
  ['Enter', writing, 'EDIT'],
  ['Enter', { ...columnHeader, columnSort: true }, 'SORT'],
  ['Enter', { ...columnHeader, columnSort: true, expandCollapse: 'collapsed' }, 'EXPAND'],
  ['a', reading, undefined],
  ['a', writing, 'DATA_ENTRY'],
  ['Delete', writing, 'DATA_ENTRY'],
  ['Delete', reading, undefined],
  ['Ctrl a', writing, 'SELECT_ALL'],
  ['Ctrl r', reading, undefined],
  ['Ctrl r', cells, 'FILL'],
  ['Ctrl x', cells, 'CUT_CELLS'],
  ['Ctrl x', rows, 'CUT'],
  ['Ctrl v', rows, undefined],
  ['Ctrl v', { ...rows, activeMove: true }, 'PASTE'],
  ['Ctrl x', { ...rows, cellOrHeader: 'column' }, undefined],
  ['Escape', { ...writing, activeMove: true }, 'CANCEL_REORDER'],
  ['Escape', writing, 'EXIT_EDITABLE'],
  ['Escape', reading, undefined],
  ['Tab', reading, undefined],
  ['rtl Tab', writing, 'FOCUS_LEFT'],
  ['Shift Tab', { ...writing, currentMode: 'actionable' }, 'TAB_PREV_IN_CELL'],
  ['Shift Tab', { ...writing, currentMode: 'edit' }, 'FOCUS_LEFT'],
  ['Enter', { ...writing, currentMode: 'edit' }, 'FOCUS_DOWN'],
  ['ArrowLeft', { ...writing, currentMode: 'dataEntry' }, undefined],
  ['F2', { ...writing, currentMode: 'dataEntry' }, 'EXIT_DATA_ENTRY'],
])('returns the action for %s in its context: %#', (keys, context, action) => {
  expect(getAction(press(keys), context)).toBe(action);
});

it('leaves the cell by arrow keys while the user overwrites it, but not while they edit the existing text', () => {
  const press = { key: 'ArrowLeft', isInLine: true };
  const modes = ['dataEntry', 'edit'] as const;
  expect(modes.map((currentMode) => getAction(press, { ...writing, currentMode }))).toEqual(['FOCUS_LEFT', undefined]);
});

it('leaves the Enter key to fields with several lines', () => {
  expect(getAction({ key: 'Enter', isInLines: true }, { ...writing, currentMode: 'edit' })).toBeUndefined();
});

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
  const isFilled = (index: number) => (index in [...line] ? line[index] === 'x' : undefined);
  expect(findRunEdge(from, step, isFilled)).toBe(edge);
});
