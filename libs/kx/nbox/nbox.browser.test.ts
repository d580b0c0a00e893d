import { NBox, type NBoxNodeOptions, type NBoxOptions } from 'kxs/kxnbox-toolkit';
import { type ComponentEvent, Context } from 'kxs/kxplx-toolkit';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { locatorToSubId, subIdToLocator } from './elements/locators.ts';

const band = (...ids: readonly string[]) => ids.map((id) => ({ id, label: id }));
const person = (id: string, row: string, column: string, groupCategory?: string): NBoxNodeOptions => {
  return { id, row, column, label: id, ...(groupCategory && { groupCategory }) };
};

let host: HTMLElement;
let context: Context;
let nbox: NBox;
let options: NBoxOptions;
const events: ComponentEvent[] = [];

beforeEach(() => {
  host = document.createElement('div');
  host.className = 'kx-plxbase';
  Object.assign(host.style, { position: 'relative', width: '390px', height: '400px' });
  document.body.append(host);
  context = new Context(host);
  for (const side of ['width', 'height'] as const) context.getSvgDocument().style[side] = '100%';
  events.length = 0;
  // As its element does: what the user changes becomes an option, and is drawn when the component asks for it.
  nbox = new NBox(context, (event) => {
    events.push(event);
    if (event.type === 'optionChange') options = { ...options, [event.key]: event.value };
    if (event.type === 'plxRender') nbox.render(options, 390, 400);
  });
  context.getStage().addChild(nbox);
});

afterEach(() => {
  context.destroy();
  host.remove();
});

function show(more: NBoxOptions): void {
  options = { rows: band('low', 'high'), columns: band('a', 'b'), ...more };
  nbox.render(options, 390, 400);
}

const press = (keyCode: number, keys: KeyboardEventInit = {}) => {
  const event = new KeyboardEvent('keydown', { keyCode, bubbles: true, cancelable: true, ...keys });
  context.getKeyboardInput().dispatch(event, false);
  return nbox.getAutomation().getSubIdForDomElement(nbox.getEventManager().getFocus()?.getTargetElem?.() ?? null);
};
const [RIGHT, UP, ENTER, ESCAPE, DOWN_TO, UP_FROM] = [39, 38, 13, 27, 219, 221];

it('leads keys from cell to cell, into a cell and out again', () => {
  show({ nodes: [person('Ann', 'high', 'a'), person('Bob', 'high', 'a')] });
  expect([press(RIGHT), press(RIGHT), press(UP), press(UP)]).toEqual([
    'cell[high,b]',
    'cell[high,a]',
    'cell[low,a]',
    'cell[high,a]',
  ]);
  expect([press(DOWN_TO), press(RIGHT), press(RIGHT), press(UP_FROM)]).toEqual([
    'node[0]',
    'node[1]',
    'node[1]',
    'cell[high,a]',
  ]);
});

it('shows a cell large that has no room for all its nodes', () => {
  show({ nodes: Array.from({ length: 30 }, (_, index) => person(`P${index}`, 'low', 'b')) });
  const drawn = nbox.getPicture()?.nodes.size ?? 0;
  expect(drawn).toBeLessThan(30);
  const button = nbox.getAutomation().getDomElementForSubId('cell[low,b]#overflow');
  expect(nbox.getAutomation().getSubIdForDomElement(button ?? null)).toBe('cell[low,b]#overflow');
  nbox.getPicture()?.overflows.get(1)?.handleDoubleClick();
  expect([options.maximizedRow, options.maximizedColumn, nbox.getPicture()?.nodes.size]).toEqual(['low', 'b', 30]);
  press(ESCAPE);
  expect([options.maximizedRow, nbox.getPicture()?.nodes.size]).toEqual([null, drawn]);
});

it('opens and closes a group, and tells of its members when it is selected', () => {
  const nodes = [person('Ann', 'low', 'a', 'x'), person('Bob', 'high', 'b', 'x'), person('Eve', 'low', 'b', 'y')];
  show({ nodes, groupBehavior: 'acrossCells' });
  const [bubble] = nbox.getPicture()?.bubbles ?? [];
  expect(bubble?.getAriaLabel()).toContain('Group: x');
  nbox.getEventManager().ProcessSelectionEventHelper(bubble, false);
  expect(events.at(-1)).toMatchObject({ type: 'selection', selection: ['Ann', 'Bob'] });
  options = { ...options, selection: ['Ann', 'Bob'] };
  press(ENTER);
  expect(nbox.getAutomation().getDialog()).toMatchObject({ label: 'x' });
  expect([...(nbox.getPicture()?.nodes.values() ?? [])].map((node) => node.isSelected())).toEqual([true, true]);
  expect([press(DOWN_TO), press(ESCAPE)]).toEqual(['node[0]', 'groupNode[x]']);
  expect(nbox.getPicture()?.bubbles[0]?.isSelected()).toBe(true);
});

it('forgets a maximum that no longer exists, and says when there is no grid', () => {
  show({ maximizedRow: 'gone', maximizedColumn: 'a' });
  expect(events.filter(({ type }) => type === 'optionChange')).toMatchObject([
    { key: 'maximizedRow' },
    { key: 'maximizedColumn' },
  ]);
  show({ rows: [] });
  expect(host.textContent).toBe('No data to display');
});

it.each([
  [{ subId: 'kx-nbox-overflow', row: '2', column: '1' }, 'cell[2,1]#overflow'],
  [{ subId: 'kx-nbox-group-node', row: '2', column: '1', groupCategory: 'x' }, 'cell[2,1]#groupNode[x]'],
  [{ subId: 'kx-nbox-group-node', groupCategory: 'x' }, 'groupNode[x]'],
  [{ subId: 'kx-nbox-node', id: 'i7' }, 'node[7]'],
  [{ subId: 'kx-nbox-dialog-close-button' }, 'dialog#closeButton'],
])('%o is %s', (locator, subId) => {
  expect(locatorToSubId(locator, () => 7)).toBe(subId);
  expect(subIdToLocator(subId, (index) => `i${index}`)).toEqual(locator);
});
