/*
 * Puts a treemap or sunburst element into a real page, sends it mouse events and reads back its
 * properties and its SVG texts. The shared suite runs once for each tag, and a last test covers
 * the treemap alone. Reads follow a wait for the page to settle, because the element has rendered
 * its new state only by then.
 */
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { useTestPage } from 'kxs/kxtestpage';
import { describe, expect, it } from 'vitest';
import './kxSunburst.ts';
import './kxTreemap.ts';

const page = useTestPage();

const treeOf = (...rows: readonly object[]) => new ArrayTreeDataProvider([...rows], { keyAttributes: 'id' });
const regions = () =>
  treeOf(
    // The field "nodes" doesn't contain the child nodes. They are in "children".
    { id: 'north', label: 'North', value: 6, nodes: 12, children: [{ id: 'ie', label: 'Ireland', value: 6 }] },
    { id: 'south', label: 'South', value: 4, nodes: 'few' },
  );

describe.each(['kx-treemap', 'kx-sunburst'] as const)('%s', (tag) => {
  const show = async (properties: object) => {
    const view = document.createElement(tag);
    Object.assign(view.style, { display: 'block', width: '400px', height: '300px' });
    Object.assign(view, { data: regions(), drilling: 'on', ...properties });
    page.host.append(view);
    await page.settle();
    const find = (text: string) => [...view.querySelectorAll('text')].find((each) => each.textContent === text);
    // Clicks the topmost element at the middle of the text instead of the text itself, so a shape
    // that covers the label gets the event, as it would from a user. If no text matches, the
    // numbers default to 0 and the click goes to the top left corner of the window.
    const click = async (text: string) => {
      const { x = 0, y = 0, width = 0, height = 0 } = find(text)?.getBoundingClientRect() ?? {};
      const target = document.elementFromPoint(x + width / 2, y + height / 2);
      target?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
      await page.settle();
    };
    return { view, click, isShown: (text: string) => find(text) !== undefined };
  };

  it('drills into a top-level node and back up, unless the application prevents it', async () => {
    const { view, click, isShown } = await show({ selectionMode: 'none' });
    // With `once`, the listener cancels the first click on "North" only, so the same click
    // succeeds the second time.
    view.addEventListener('kxBeforeDrill', (event) => event.preventDefault(), { once: true });
    await click('North');
    expect([view.rootNode, isShown('South')]).toEqual([null, true]);
    await click('North');
    expect([view.rootNode, isShown('South'), isShown('Show all')]).toEqual(['north', false, true]);
    await click('Show all');
    expect([view.rootNode, isShown('South'), isShown('Show all')]).toEqual([null, true, false]);
  });

  it('drills up when the user clicks slightly below the text of a breadcrumb', async () => {
    const { view } = await show({ rootNode: 'north' });
    const { left, top } = view.getBoundingClientRect();
    // The point is 23 pixels below the top of the element, under the letters of the first
    // breadcrumb, so it hits only if the target is larger than its text.
    const target = document.elementFromPoint(left + 4, top + 23);
    target?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
    await page.settle();
    expect(view.rootNode).toBeNull();
  });

  it('says that there is no data if all values are zero', async () => {
    const data = treeOf({ id: 'a', value: 0 }, { id: 'b', value: 0 });
    const { view } = await show({ data });
    expect(view.textContent).toContain('Nothing to show');
  });
});

it('keeps the selection when the user drills by clicking the name of a group', async () => {
  // "south" is selected in advance, so a click that also selected "North" would show up as a
  // changed selection.
  const view = await page.show('<kx-treemap>', { data: regions(), drilling: 'on', selection: ['south'] });
  const name = [...view.querySelectorAll('text')].find(({ textContent }) => textContent === 'North');
  name?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  await page.settle();
  expect([view.rootNode, view.selection]).toEqual(['north', ['south']]);
});
