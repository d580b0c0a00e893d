import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { type Grid, NumberSource, showGrid } from './datagrid.testing.ts';

const page = useTestPage();

const show = (given: Partial<Grid> = {}) =>
  showGrid(page, { data: new NumberSource(1000, 9), selectionMode: { cell: 'multiple' }, ...given });

const rangesOf = ({ selection }: Grid) =>
  selection?.map(({ startIndex, endIndex }) =>
    [startIndex?.row, startIndex?.column, endIndex?.row, endIndex?.column].join(),
  );

const cellAt = (grid: Grid, row: number, column: number) =>
  grid.getNodeBySubId({ subId: 'kx-datagrid-cell', rowIndex: row, columnIndex: column });

const headerAt = (grid: Grid, axis: 'row' | 'column', index: number) =>
  grid.getNodeBySubId({ subId: 'kx-datagrid-header', axis, index });

/** One pointer that goes from one thing to the next, pressed. */
function drag(nodes: readonly (Node | null)[], keys: MouseEventInit = {}): void {
  const common = { bubbles: true, cancelable: true, pointerType: 'mouse', ...keys };
  nodes[0]?.dispatchEvent(new PointerEvent('pointerdown', { ...common, buttons: 1 }));
  for (const node of nodes.slice(1)) node?.dispatchEvent(new PointerEvent('pointerover', { ...common, buttons: 1 }));
  nodes.at(-1)?.dispatchEvent(new PointerEvent('pointerup', common));
  if (nodes.length === 1) nodes[0]?.dispatchEvent(new PointerEvent('click', common));
}

const placesOfOutlines = (grid: Grid) =>
  [...grid.querySelectorAll<HTMLElement>('[data-range="selected"]')].map((box) =>
    [box.offsetTop, box.offsetLeft, box.offsetHeight, box.offsetWidth].join(),
  );

it('Selects several places with the control key, and takes cells out again', async () => {
  const grid = await show();
  drag([cellAt(grid, 2, 2), cellAt(grid, 4, 3)]);
  expect(rangesOf(grid)).toEqual(['2,2,4,3']);
  drag([cellAt(grid, 2, 2), cellAt(grid, 4, 4)]);
  expect(grid).toHaveTextContent('9 cells selected');
  drag([cellAt(grid, 3, 3)], { ctrlKey: true });
  expect(rangesOf(grid)).toEqual(['2,2,2,4', '4,2,4,4', '3,2,3,2', '3,4,3,4']);
  expect(placesOfOutlines(grid)).toEqual(['60,200,30,300', '120,200,30,300', '90,200,30,100', '90,400,30,100']);
  drag([cellAt(grid, 6, 0), cellAt(grid, 7, 1)], { ctrlKey: true });
  expect(rangesOf(grid)).toEqual(['2,2,2,4', '4,2,4,4', '3,2,3,2', '3,4,3,4', '6,0,7,1']);
  drag([cellAt(grid, 9, 1)], { shiftKey: true });
  expect(rangesOf(grid)).toEqual(['6,0,9,1']);
});

it('Takes out as much as the pointer covers, also when it goes back', async () => {
  const grid = await show();
  drag([cellAt(grid, 1, 1), cellAt(grid, 4, 4)]);
  drag([cellAt(grid, 1, 1), cellAt(grid, 4, 4), cellAt(grid, 1, 4)], { ctrlKey: true });
  expect(rangesOf(grid)).toEqual(['2,1,4,4']);
  drag([cellAt(grid, 0, 0), cellAt(grid, 2, 2), cellAt(grid, 0, 0)]);
  expect(rangesOf(grid)).toEqual(['0,0,0,0']);
});

it('Selects whole rows and columns by their headers, and marks the headers', async () => {
  const grid = await show();
  drag([headerAt(grid, 'column', 1)]);
  drag([headerAt(grid, 'column', 3)], { shiftKey: true });
  expect(rangesOf(grid)).toEqual(['0,1,-1,3']);
  expect(headerAt(grid, 'column', 2)).toHaveClass('kx-selected');
  expect(headerAt(grid, 'row', 2)).toHaveClass('kx-datagrid-partly-selected');
  drag([headerAt(grid, 'row', 2), headerAt(grid, 'row', 4)], { ctrlKey: true });
  drag([headerAt(grid, 'column', 2)], { ctrlKey: true });
  expect(rangesOf(grid)).toEqual(['0,1,-1,1', '0,3,-1,3', '2,0,4,1', '2,3,4,-1']);
});

it('Has handles for fingers at the corners of what is selected', async () => {
  const grid = await show();
  const tap = { bubbles: true, pointerType: 'touch', buttons: 1 };
  const touch = (node: Node | null, type: string, at: Node | null = node) => {
    const { left = 0, top = 0 } = at instanceof Element ? at.getBoundingClientRect() : {};
    node?.dispatchEvent(new PointerEvent(type, { ...tap, clientX: left + 50, clientY: top + 15 }));
  };
  for (const type of ['pointerdown', 'pointerup', 'click']) touch(cellAt(grid, 2, 1), type);
  const handles = () => [...grid.querySelectorAll('.kx-datagrid-touch-handle')];
  const [first, last] = handles();
  touch(last ?? null, 'pointerdown');
  touch(last ?? null, 'pointermove', cellAt(grid, 4, 2));
  touch(last ?? null, 'pointerup');
  expect(rangesOf(grid)).toEqual(['2,1,4,2']);
  touch(first ?? null, 'pointerdown');
  touch(first ?? null, 'pointermove', cellAt(grid, 6, 1));
  touch(first ?? null, 'pointerup');
  expect(rangesOf(grid)).toEqual(['4,1,6,2']);
  drag([cellAt(grid, 0, 0)]);
  expect(handles()).toEqual([]);
});
