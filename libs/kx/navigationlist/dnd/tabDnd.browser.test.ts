/*
 * Checks in a real browser how the tabs of a `kx-tab-bar` are reordered by dragging, by keyboard
 * and from the context menu. Each test builds a fresh bar with `show`, acts on it like a user, and
 * compares the `kxReorder` events that were collected on the way. Since rendering is asynchronous,
 * the tests wait with `settle` or poll before they look at the result.
 */
import 'kxs/kxmenu';
import 'kxs/kxnavigationlist';
import { putFingerDown, useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const { settle } = page;

type Bar = HTMLElementTagNameMap['kx-tab-bar'];

const names = ['Aran', 'Burren', 'Clare'];

/**
 * The listener only records each event as the moved tab, the position and the reference tab, and
 * doesn't apply it to the items. `properties` override the defaults, which put the bar at the top
 * and enable reordering.
 */
async function show(properties: Partial<Bar> = {}): Promise<{ readonly bar: Bar; readonly reorders: unknown[] }> {
  const bar = document.createElement('kx-tab-bar');
  const items = names.map(
    (name) => `<li id="${name}"><a href="#"><b class="kx-tabbar-drag-handle">${name}</b></a></li>`,
  );
  const commands = ['cut', 'paste-before', 'paste-after', 'remove'].map(
    (command) => `<kx-option data-kx-command="kx-tabbar-${command}"></kx-option>`,
  );
  bar.innerHTML = `<ul>${items.join('')}</ul><kx-menu slot="contextMenu">${commands.join('')}</kx-menu>`;
  Object.assign(bar, { edge: 'top', reorderable: 'enabled', ...properties });
  page.host.append(bar);
  await settle();
  const reorders: unknown[] = [];
  bar.addEventListener('kxReorder', (event) => {
    if (!(event instanceof CustomEvent)) return;
    const { item, position, reference } = event.detail;
    reorders.push([item.id, position, reference.id]);
  });
  return { bar, reorders };
}

/**
 * Falls back to the bar to satisfy the type; the expectations would then fail.
 */
const handleIn = (bar: Bar, name: string) => bar.querySelector(`#${name} b`) ?? bar;

it('reorders tabs by drag and drop, but only if `reorderable` is enabled', async () => {
  const { bar, reorders } = await show();
  const drag = (x: number) => {
    const finger = putFingerDown(handleIn(bar, 'Aran'));
    finger.move(bar.querySelector('#Aran') ?? bar, 0.9);
    finger.move(bar.querySelector('#Clare') ?? bar, x);
    finger.lift();
  };
  // The same tab is dropped near either edge of Clare: 0.1 gives `before`, and 0.9 gives `after`.
  drag(0.1);
  drag(0.9);
  expect(reorders).toEqual([
    ['Aran', 'before', 'Clare'],
    ['Aran', 'after', 'Clare'],
  ]);
  bar.reorderable = 'disabled';
  await settle();
  drag(0.9);
  // Still the two events from before, so the third drag had no effect.
  expect(reorders).toHaveLength(2);
});

it("the overflow button can't be cut, and tabs can't be pasted or dropped next to it", async () => {
  const { bar, reorders } = await show({ overflow: 'popup' });
  // Clare alone takes 300 of the 350 pixels, which leaves too little for the other two tabs, so it
  // moves into the overflow popup.
  page.find('#Clare').style.width = '300px';
  bar.style.width = '350px';
  await expect.poll(() => bar.querySelector('#Clare')?.checkVisibility()).toBe(false);
  await userEvent.tab();
  // Cuts Aran, goes to the overflow button with End, and tries to paste and cut there. No event
  // may follow, and the cut mark must stay on Aran.
  await userEvent.keyboard('{Control>}x{/Control}{End}{Control>}v{/Control}{Control>}x{/Control}');
  expect([reorders, page.find('.kx-tabbar-cut').id]).toEqual([[], 'Aran']);
  const button = page.find('[role=tab][aria-haspopup]');
  const finger = putFingerDown(handleIn(bar, 'Aran'));
  finger.move(bar.querySelector('#Aran') ?? bar, 0.9);
  finger.move(bar.querySelector('#Burren') ?? bar, 0.9);
  // The finger is lifted over the button, yet the result is the last valid position, after Burren.
  finger.move(button, 0.5);
  finger.lift();
  expect(reorders).toEqual([['Aran', 'after', 'Burren']]);
});

it('shows a truncated label again after its tab was dragged', async () => {
  const { bar } = await show({ truncation: 'progressive' });
  bar.style.width = '150px';
  for (const item of bar.querySelectorAll('li')) item.style.paddingInline = '10px';
  const label = bar.querySelector('#Aran .kx-navigationlist-item-label');
  await expect.poll(() => label?.getAttribute('style')).toContain('max-width');
  const finger = putFingerDown(handleIn(bar, 'Aran'));
  finger.move(bar.querySelector('#Clare') ?? bar, 0.9);
  // The bar shrinks while the dragged tab's label has a width of 0. That width must not stick:
  // after the drop, the label has to be wider than 20 pixels again.
  bar.style.width = '140px';
  expect(label?.clientWidth).toBe(0);
  finger.lift();
  await expect.poll(() => label?.clientWidth).toBeGreaterThan(20);
});

it('cuts and pastes tabs with the keyboard and the context menu', async () => {
  const { bar, reorders } = await show();
  await userEvent.tab();
  // The first paste comes before anything is cut and must do nothing, so a single event is
  // expected.
  await userEvent.keyboard('{Control>}v{/Control}{Control>}x{/Control}{End}{Control>}v{/Control}');
  expect(reorders).toEqual([['Aran', 'before', 'Clare']]);
  const choose = async (name: string, command: string) => {
    const init = { pointerType: 'mouse', bubbles: true, cancelable: true };
    handleIn(bar, name).dispatchEvent(new PointerEvent('contextmenu', init));
    await settle();
    // The options were created without text, so finding one by its label also shows that the menu
    // has filled it in.
    const option = [...document.querySelectorAll('kx-option')].find(({ textContent }) => textContent === command);
    await userEvent.click(option ?? bar);
    await settle();
  };
  await choose('Burren', 'Cut');
  expect(page.find('.kx-tabbar-cut').id).toBe('Burren');
  await choose('Aran', 'Paste before');
  // Index 1, because the paste by keyboard was recorded first.
  expect(reorders[1]).toEqual(['Burren', 'before', 'Aran']);
});
