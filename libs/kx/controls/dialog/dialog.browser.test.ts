/*
 * Checks the dialog in a real browser: focus, access keys, refusals by listeners, dragging,
 * resizing, placement and cleanup. Most tests start with `open`, which shows a page with a button
 * "New" and a dialog, opens it and waits until the page has settled. They then act with real keys
 * and clicks or with the synthetic pointer events of `drag`. A style sheet added before each test
 * and removed after it supplies the custom properties and box sizing.
 */
import axe from 'axe-core';
import { createWidget } from 'kxs/kxcomponentcore';
import { Dialog } from 'kxs/kxdialog';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const sheet = new CSSStyleSheet();
sheet.replaceSync(
  `* { box-sizing: border-box } :root { --page-edge: 12px; --space-3: 12px; --safe-top: 0px; --safe-bottom: 0px }`,
);

beforeEach(() => document.adoptedStyleSheets.push(sheet));
afterEach(() => {
  // Removes this sheet alone, so that sheets adopted by other code during a test remain.
  document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet);
});

/**
 * The classes "first" and "last" mark the ends of the content, and `focused` reports them. The
 * access key on Save competes with the one on New outside the dialog.
 */
const markup = (attributes = '', id = 'width') => `<kx-dialog id="${id}" dialog-title="Column width" ${attributes}>
  <label>Pixels <input class="first"></label>
  <div slot="footer"><button class="last" accesskey="s">Save</button></div></kx-dialog>`;

async function open(attributes = '') {
  await page.show(`<button accesskey="n">New</button>${markup(attributes)}`);
  const dialog = page.find('kx-dialog');
  // Gives the dialog a focus to restore. Without it, the check after closing couldn't tell a
  // restored focus from none.
  page.find('button').focus();
  dialog.open();
  await page.settle();
  return dialog;
}

/**
 * Gives the first class of the focused element, or undefined if it has none.
 */
const focused = () => document.activeElement?.classList[0];
/**
 * Simulates a drag by x and y pixels. It starts 5 pixels inside the top left corner, and all three
 * events share one pointer id, so they read as a single gesture.
 */
const drag = (target: Element, x: number, y: number) => {
  const { left, top } = target.getBoundingClientRect();
  const dispatch = (type: string, clientX: number, clientY: number) =>
    target.dispatchEvent(new PointerEvent(type, { pointerId: 1, isPrimary: true, bubbles: true, clientX, clientY }));
  dispatch('pointerdown', left + 5, top + 5);
  dispatch('pointermove', left + 5 + x, top + 5 + y);
  dispatch('pointerup', left + 5 + x, top + 5 + y);
};

it('kx-dialog keeps the focus inside, and restores the focus and the access keys when it closes', async () => {
  const dialog = await open();
  expect([focused(), dialog.isOpen(), dialog.ariaModal]).toEqual(['first', true, 'true']);
  const { violations } = await axe.run(document.body, { rules: { region: { enabled: false } } });
  expect(violations.map(({ id }) => id)).toEqual([]);
  const keys = () => [...document.querySelectorAll('[accesskey]')].map((element) => element.textContent);
  // New has lost its key while the dialog is open, and Save has kept its own.
  expect(keys()).toEqual(['Save']);
  // Going backwards from the first field reaches the close button. Another step wraps around to
  // the last button instead of leaving the dialog.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement?.closest('.kx-dialog-header-close-wrapper')).not.toBeNull();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(focused()).toBe('last');
  await userEvent.keyboard('{Escape}');
  await page.settle();
  expect([dialog.isOpen(), document.activeElement?.textContent, keys()]).toEqual([false, 'New', ['New', 'Save']]);
});

it('kx-dialog stays open or closed when a listener prevents the change', async () => {
  const dialog = await open();
  const refuse = (event: Event) => event.preventDefault();
  // Refuses once, so the second click on the same button closes the dialog.
  dialog.addEventListener('kxBeforeClose', refuse, { once: true });
  await userEvent.click(page.find('.kx-dialog-header-close-wrapper'));
  expect(dialog.isOpen()).toBe(true);
  await userEvent.click(page.find('.kx-dialog-header-close-wrapper'));
  await page.settle();
  dialog.addEventListener('kxBeforeOpen', refuse, { once: true });
  dialog.open();
  expect([dialog.isOpen(), dialog.checkVisibility()]).toEqual([false, false]);
});

it('kx-dialog keeps the access keys of the page disabled when an inner dialog closes', async () => {
  const outer = await open();
  page.host.insertAdjacentHTML('beforeend', markup('', 'inner'));
  await page.settle();
  // Reads the key of New, which is outside both dialogs. An empty string means that it has been
  // taken.
  const key = () => page.find('main > button').accessKey;
  // The open dialog comes first, because its layer is before the page's content.
  const inner = page.find('kx-dialog', 1);
  inner.open();
  await page.settle();
  inner.close();
  await page.settle();
  // As `suspendAccessKeys` works, the outer dialog has already taken the key of New. The inner one
  // finds none there, so closing it gives none back, and the key returns with the outer dialog.
  expect([outer.isOpen(), key()]).toEqual([true, '']);
  outer.close();
  await page.settle();
  expect(key()).toBe('n');
});

it('kx-dialog, with cancel-behavior="none", ignores Escape and has no close button', async () => {
  const dialog = await open('cancel-behavior="none"');
  await userEvent.keyboard('{Escape}');
  expect([dialog.isOpen(), document.querySelector('.kx-dialog-header-close-wrapper')]).toEqual([true, null]);
});

it("kx-dialog stays where the user drags it, but can't leave the page at the top", async () => {
  const dialog = await open('drag-affordance="title-bar"');
  const { left } = dialog.getBoundingClientRect();
  // Far more than the height of the page, so the top has to stop at 0 while the left edge still
  // moves by 10.
  drag(page.find('.kx-dialog-header'), 10, -5000);
  // Placing the dialog again must not return it to its original position. The drag is therefore
  // expected in the `position` option too.
  dialog.refresh();
  expect(dialog.getBoundingClientRect()).toMatchObject({ left: left + 10, top: 0 });
  expect(dialog.position).toMatchObject({ my: { horizontal: 'left', vertical: 'top' }, offset: { y: 0 } });
});

it('kx-dialog accepts alignments with two words in attributes, such as position.my="end bottom"', async () => {
  const dialog = await open('position.my="end bottom" position.at="end bottom"');
  const { right, bottom } = dialog.getBoundingClientRect();
  // The client width leaves out a vertical scroll bar, which the dialog must not cover.
  expect([right, bottom]).toEqual([document.documentElement.clientWidth, innerHeight]);
});

it('kx-dialog can be resized at its edges while it is open', async () => {
  const dialog = await open('resize-behavior="resizable"');
  const before = dialog.getBoundingClientRect();
  // Dragging the left edge 40 pixels to the right makes the dialog 40 pixels narrower, and the
  // right edge stays in place.
  drag(page.find('.kx-resizable-w'), 40, 0);
  dialog.refresh();
  const { right, width } = dialog.getBoundingClientRect();
  expect([right, width]).toEqual([before.right, before.width - 40]);
  dialog.close();
  await page.settle();
  // The resize handles exist only while the dialog is open.
  expect(dialog.getNodeBySubId({ subId: 'kx-resizable-w' })).toBeNull();
});

it('kx-dialog keeps a focused field visible when the on-screen keyboard covers half of the window', async () => {
  await page.show(
    `<kx-dialog>${'<p>Text</p>'.repeat(30)}<input class="note"><button slot="footer">Save</button></kx-dialog>`,
  );
  const dialog = page.find('kx-dialog');
  dialog.open();
  await page.settle();
  // Imitates the keyboard by reporting a visible height of 300 pixels. The mock is restored before
  // the expectations, so a failure can't carry it into other tests.
  const keyboard = vi.spyOn(VisualViewport.prototype, 'height', 'get').mockReturnValue(300);
  dialog.refresh();
  const ends = ['kx-dialog', '.note', '[slot=footer]'].map((part) => page.find(part).getBoundingClientRect().bottom);
  keyboard.mockRestore();
  expect(Math.max(...ends)).toBeLessThanOrEqual(300);
  // The field must end above the lower edge of the footer. If the footer's measurement were
  // missing, the fallback of 0 would make this fail.
  expect(ends[1]).toBeLessThan(ends[2] ?? 0);
});

it('kx-dialog stays in the window when it grows', async () => {
  const dialog = await open('position.my="center bottom" position.at="center bottom"');
  const text = document.createElement('p');
  // Nothing calls `refresh` here. The dialog has to notice its new height by itself, which takes a
  // moment, hence the polling.
  text.style.blockSize = '60px';
  page.find('.kx-dialog-body').append(text);
  await expect.poll(() => dialog.getBoundingClientRect().bottom).toBe(innerHeight);
});

it('kx-dialog can be created from plain elements, and restores them when destroyed', async () => {
  await page.show('<div title="Rows"><p>Text</p><div class="kx-dialog-footer"><button>Save</button></div></div>');
  const element = page.find('main > div');
  const before = element.innerHTML;
  const dialog = createWidget(Dialog, element, {});
  dialog.open();
  await page.settle();
  // The title comes from the `title` attribute of the element. The focused element has no class,
  // so `focused` gives undefined.
  expect([page.find('.kx-dialog-title').textContent, focused()]).toEqual(['Rows', undefined]);
  dialog.destroy();
  await page.settle();
  // Empty class attributes are ignored in the comparison, and the footer is expected without its
  // class.
  expect([element.title, page.host.contains(element), element.innerHTML.replaceAll(' class=""', '')]).toEqual([
    'Rows',
    true,
    before.replace(' class="kx-dialog-footer"', ''),
  ]);
});

it('kx-dialog restores access keys when it is destroyed while opening', async () => {
  await page.show('<button accesskey="n">New</button><div><p>Text</p></div>');
  const dialog = createWidget(Dialog, page.find('main > div'), {});
  dialog.open();
  // The keys are taken as soon as `open` is called, so destroying the dialog before it has settled
  // must still give them back.
  expect(page.find('button').accessKey).toBe('');
  dialog.destroy();
  await expect.poll(() => page.find('button').accessKey).toBe('n');
});

it('kx-dialog does not open again if it is removed from the page before it has closed', async () => {
  await page.show('<div><kx-dialog><p slot="body">Text</p></kx-dialog></div>');
  const dialog = page.find('kx-dialog');
  dialog.open();
  await page.settle();
  dialog.close();
  // Asks for the dialog again while it is still closing. The page is then emptied before that can
  // happen, and no layer may be left behind.
  dialog.open();
  page.host.replaceChildren();
  await page.settle();
  expect(document.querySelector('.kx-dialog-layer')).toBe(null);
});

it('kx-dialog keeps the bindings of its content', async () => {
  const data = { title: observable('Rows'), hasNote: observable(false), note: observable('') };
  await page.bind(
    `<kx-dialog dialog-title="[[title]]"><kx-bind-if test="[[hasNote]]"><p class="note"><kx-bind-text value="[[note]]"></kx-bind-text></p></kx-bind-if></kx-dialog>`,
    data,
  );
  page.find('kx-dialog').open();
  await page.settle();
  // The values change after the dialog has opened, so the bindings must still work on content that
  // is already displayed in it.
  data.title.value = 'Notes';
  data.hasNote.value = true;
  data.note.value = 'Ring twice';
  // The title has to come before the note. The `s` flag lets the dot match line breaks between
  // them.
  await expect.poll(() => page.find('.kx-dialog-container').textContent?.trim()).toMatch(/^Notes.*Ring twice$/s);
  // The paragraph didn't exist when the dialog opened, and must appear within its content.
  expect(page.find('.note').closest('.kx-dialog-content')).not.toBeNull();
});
