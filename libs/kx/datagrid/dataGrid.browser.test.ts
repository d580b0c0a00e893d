/*
 * Tests the data grid in a real browser, from the application's side: options, locators, events,
 * menus and templates. Most tests show a grid over generated numbers, whose cells contain
 * "row/column", so a text also tells which cell was drawn. Drawing is asynchronous, so
 * expectations wait for the page to settle or poll until the grid has caught up. Replaced
 * functions are restored at the end of their tests, because later tests use the same objects.
 */
import { createWidget } from 'kxs/kxcomponentcore';
import { Config } from 'kxs/kxconfig';
import { Context } from 'kxs/kxcontext';
import { FlattenedTreeDataGridDataSource } from 'kxs/kxflattenedtreedatagriddatasource';
import { FlattenedTreeDataSource } from 'kxs/kxflattenedtreedatasource';
import { JsonTreeDataSource } from 'kxs/kxjsontreedatasource';
import { Menu } from 'kxs/kxmenu';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { NumberSource, showGrid, textAt } from './datagrid.testing.ts';

const page = useTestPage();

it('applies options without redrawing if the same cells remain visible', async () => {
  const data = new NumberSource(1000, 50);
  const grid = await showGrid(page, { data });
  // This node is kept to compare it later. If the grid were redrawn, the same locator would return
  // another element.
  const cell = grid.getNodeBySubId({ subId: 'kx-datagrid-cell', rowIndex: 1, columnIndex: 1 });
  const header = { subId: 'kx-datagrid-header', axis: 'column', index: 1 };
  const icon = { ...header, subId: 'kx-datagrid-sort-default' };
  expect([cell?.textContent, grid.getNodeBySubId(icon)]).toEqual(['1/1', null]);
  grid.setProperty('header.column.sortable', 'enable');
  grid.gridlines = { horizontal: 'hidden', vertical: 'visible' };
  grid.bandingInterval = { row: 1 };
  grid.selectionMode = { cell: 'multiple' };
  await page.settle();
  expect(grid.getNodeBySubId(icon)).toBeInstanceOf(Element);
  // The options above have taken effect, yet the element is the same one, so they were applied in
  // place.
  expect(cell).toBe(grid.getNodeBySubId({ subId: 'kx-datagrid-cell', rowIndex: 1, columnIndex: 1 }));
  expect(cell).toHaveClass('kx-datagrid-banded');
  // Unlike sortable, a class name for headers needs a redraw, which is batched. The test therefore
  // polls for it.
  grid.setProperty('header.column.className', 'own');
  await expect.poll(() => grid.getNodeBySubId(header)).toHaveClass('own');
  grid.scrollPosition = { rowIndex: 500, columnIndex: 20, offsetY: 10 };
  await expect.poll(() => textAt(grid, 100, 45)).toBe('500/20');
  // The 500 rows above take 15,000 pixels, which is 30 for each, and the offset adds 10.
  await expect.poll(() => grid.scrollPosition?.y).toBe(15_010);
});

it('draws a line after the last row and column only if there is empty space after them', async () => {
  const grid = await showGrid(page, { data: new NumberSource(3, 3) });
  // Tells for the cell on the diagonal whether the lines at its inline end and block end are
  // visible. A hidden line is transparent.
  const linesOf = (index: number) => {
    const cell = grid.getNodeBySubId({ subId: 'kx-datagrid-cell', rowIndex: index, columnIndex: index });
    const { borderInlineEndColor, borderBlockEndColor } = getComputedStyle(cell instanceof Element ? cell : grid);
    return [borderInlineEndColor, borderBlockEndColor].map((colour) => colour !== 'rgba(0, 0, 0, 0)');
  };
  expect(linesOf(2)).toEqual([true, true]);
  // At this width there is no empty space beside the last column, so its line goes. There is still
  // space below the last row.
  grid.style.inlineSize = '360px';
  await expect.poll(() => linesOf(2)).toEqual([false, true]);
  expect(linesOf(1)).toEqual([true, true]);
});

it('reads a tree again when the application refreshes the grid', async () => {
  const tree = new JsonTreeDataSource(['Cork', 'Sligo'].map((id) => ({ attr: { id } })));
  const view = new FlattenedTreeDataSource(tree);
  const grid = await showGrid(page, { data: new FlattenedTreeDataGridDataSource(view, { columns: ['id'] }) });
  // The spy starts after the grid was first drawn, so it only counts what the refreshes read.
  const read = vi.spyOn(tree, 'fetchChildren');
  const shown: unknown[] = [];
  grid.addEventListener('kxReady', () => shown.push(textAt(grid, 50, 50)));
  grid.refresh();
  // The second refresh overtakes the first, and only the newer run may fire the event. That is why
  // a single text is expected below.
  grid.refresh();
  await expect.poll(() => read.mock.calls.length).toBeGreaterThan(0);
  await expect.poll(() => shown).toEqual(['Cork']);
});

it('finds cells, headers and icons by locators, and returns the locators of nodes', async () => {
  const columns = { sortable: 'enable', style: 'width: 100px; height: 40px' } as const;
  const grid = await showGrid(page, { data: new NumberSource(9, 9), header: { column: columns } });
  const locators = [
    { subId: 'kx-datagrid-cell', rowIndex: 2, columnIndex: 1 },
    { subId: 'kx-datagrid-header', axis: 'row', index: 3, level: 0 },
    { subId: 'kx-datagrid-sort-default', axis: 'column', index: 1, level: 0 },
  ];
  // Goes both ways: from a locator to its node, and from the node back to an equal locator.
  for (const locator of locators) {
    const node = grid.getNodeBySubId(locator);
    expect(node && grid.getSubIdByNode(node)).toEqual(locator);
    // A sort icon has no context of its own. It reports that of its header.
    expect(node && grid.getContextByNode(node)).toMatchObject({
      subId: locator.subId.replace('sort-default', 'header'),
    });
  }
  // A null locator stands for the grid itself, while the grid as a node has no locator.
  expect([grid.getNodeBySubId(null), grid.getSubIdByNode(grid)]).toEqual([grid, null]);
  expect(grid.getNodeBySubId({ subId: 'kx-datagrid-cell', rowIndex: 99, columnIndex: 1 })).toBe(null);
});

it.each(['kx-menu', 'ul'] as const)("provides labels and commands for an application's own menu: %s", async (tag) => {
  const column = { resizable: { width: 'enable' }, style: 'width: 100px; height: 40px' } as const;
  const grid = await showGrid(page, {
    data: new NumberSource(9, 9),
    header: { column },
    selectionMode: { cell: 'multiple' },
  });
  const menu = document.createElement(tag);
  menu.slot = 'contextMenu';
  const entry = tag === 'ul' ? 'li' : 'kx-option';
  menu.innerHTML = `<${entry} data-kx-command="kx-datagrid-resize"></${entry}>
    <${entry} data-kx-command="kx-datagrid-sortColAsc"><a>Own words</a></${entry}><${entry}>Of the page</${entry}>
    <${entry} data-kx-command="kx-datagrid-discontiguousSelection"></${entry}>`;
  // A plain list has to be made a menu first, whereas kx-menu is one already.
  if (tag === 'ul') createWidget(Menu, menu, {});
  grid.append(menu);
  await page.settle();
  const header = grid.getNodeBySubId({ subId: 'kx-datagrid-header', axis: 'column', index: 1 });
  const open = async () => {
    header?.dispatchEvent(new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType: 'mouse' }));
    await page.settle();
  };
  await open();
  const items = [...menu.querySelectorAll<HTMLElement>('[role=menuitem]')];
  const isDisabled = (each: HTMLElement) => each.ariaDisabled === 'true';
  const textOf = (each: HTMLElement) => each.firstChild?.textContent;
  // The single resize entry has become a group with two commands. Only the width is enabled in the
  // options, so the height is disabled, as is sorting. Text from the page stays, and an entry
  // without a command is left alone.
  expect(items.map((each) => [textOf(each), isDisabled(each)])).toEqual([
    ['Resize', false],
    ['Change width', false],
    ['Change height', true],
    ['Own words', true],
    ['Of the page', false],
    ['Select separate cells', false],
  ]);
  const [group, width] = items;
  // Opens the group first, because the command for the width is inside it.
  group?.click();
  width?.click();
  await expect.poll(() => document.querySelector('kx-dialog input')?.checkVisibility()).toBe(true);
  await userEvent.keyboard('{Escape}');
  await page.settle();
  await open();
  items.at(-1)?.click();
  await page.settle();
  await open();
  // The command has switched the mode. An entry of the list shows this by its new label, while
  // kx-option keeps the label and adds a check mark, whose text "check" is part of the content.
  expect(items.at(-1)?.textContent).toBe(tag === 'ul' ? 'Select adjacent cells' : 'Select separate cellscheck');
  await userEvent.keyboard('{Escape}');
  await page.settle();
});

it('shows all other cells and headers if the application fails to draw some', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const renderer = ({ data }: { readonly data?: unknown }) => {
    // Fails for one header and one cell, so that both kinds of drawing are covered.
    if (data === 'C1' || data === '1/1') throw new Error('Unexpected value');
    return `<${data}>`;
  };
  const header = { column: { renderer, style: 'width: 100px; height: 40px' } };
  const grid = await showGrid(page, { data: new NumberSource(2, 2), header, cell: { renderer } });
  const texts = [...grid.querySelectorAll('.kx-datagrid-column-header-cell, .kx-datagrid-cell')].map(
    (each) => each.textContent,
  );
  // The two that failed show their plain data without the brackets of the renderer, and each is
  // logged once.
  expect(texts).toEqual(['<C0>', 'C1', '<0/0>', '<0/1>', '<1/0>', '1/1']);
  expect(log).toHaveBeenCalledTimes(2);
  log.mockRestore();
});

it('stays busy until its templates can be drawn', async () => {
  const grid = document.createElement('kx-data-grid');
  grid.innerHTML = '<template slot="cellTemplate"><b>A cell</b></template>';
  Object.assign(grid, { data: new NumberSource(1, 1), cell: { template: 'cellTemplate' } });
  // Gets the real engine before the function is replaced, so that the delayed promise can still
  // deliver it.
  const engine = await Config.__getTemplateEngine({ customElement: grid });
  let load = () => {};
  const loaded = new Promise<typeof engine>((resolve) => {
    load = () => resolve(engine);
  });
  const get = vi.spyOn(Config, '__getTemplateEngine').mockReturnValue(loaded);
  page.host.append(grid);
  await vi.waitFor(() => expect(get).toHaveBeenCalled());
  // The grid is waiting for the engine here, and the elements around it have to see it as busy.
  expect(Context.getContext(page.host).getBusyContext().isReady()).toBe(false);
  load();
  await page.settle();
  expect(grid.querySelector('b')?.textContent).toBe('A cell');
  get.mockRestore();
});

it('rejects an unknown selection mode', async () => {
  const grid = await showGrid(page, { data: new NumberSource(1, 1) });
  expect(() => Object.assign(grid, { selectionMode: { cell: 'many' } })).toThrow("Invalid value 'many'");
  // The refused value must not remain in the options.
  expect(grid.selectionMode).toEqual({ cell: 'none', row: 'none' });
});
