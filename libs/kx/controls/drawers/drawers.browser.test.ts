/*
 * Runs both drawer elements in a real browser, driven by their properties, the keyboard and
 * clicks. The tests put markup on the page, change something, and mostly wait for page.settle()
 * before they look at visibility, focus or the place in the DOM. Tests about interrupted opening
 * or closing wait for less, with a poll or a microtask, so that the next change arrives halfway.
 */
import axe from 'axe-core';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxdrawerlayout';
import 'kxs/kxdrawerpopup';

const page = useTestPage();

/**
 * The autofocus field comes second in the form, so a test can tell whether the focus went to it or
 * just to the first tab stop.
 */
const layout = (
  attributes: string,
) => `<kx-drawer-layout ${attributes}><p>Visits <button id="opener">Filter</button></p>
  <div slot="start">Menu</div><form slot="end"><input class="first"><input class="wanted" autofocus></form>
  </kx-drawer-layout>`;

const isVisible = (selector: string) => document.querySelector(selector)?.checkVisibility() ?? false;
/**
 * Gives the class, or the id for an element without a class, such as the opener.
 */
const focused = () => document.activeElement?.className || document.activeElement?.id;

it('kx-drawer-layout shows drawers in front of or beside the content, and can switch between both modes', async () => {
  await page.show(layout('end-display="overlay" start-display="reflow" start-opened'));
  const element = page.find('kx-drawer-layout');
  // A drawer beside the content has no role, unlike the overlay below, which is a dialog.
  expect([isVisible('.kx-drawer-start'), page.find('.kx-drawer-start').role]).toEqual([true, null]);
  // Focused before the drawer opens, because the end of the test expects the focus to return here.
  page.find('#opener').focus();
  element.endOpened = true;
  await page.settle();
  const drawer = page.find('.kx-drawer-end');
  // An overlay drawer is taken out of the layout element while it is open; in reflow mode it is
  // inside again.
  expect([drawer.role, element.contains(drawer), focused()]).toEqual(['dialog', false, 'wanted']);
  // The fields in the markup have no labels, so the rule about them is turned off.
  const { violations } = await axe.run(drawer, { rules: { region: { enabled: false }, label: { enabled: false } } });
  expect(violations.map(({ id }) => id)).toEqual([]);
  element.endDisplay = 'reflow';
  await page.settle();
  expect([isVisible('.kx-drawer-end'), element.contains(page.find('.kx-drawer-end'))]).toEqual([true, true]);
  element.setProperties({ endDisplay: 'overlay', startOpened: false });
  await page.settle();
  expect([isVisible('.kx-drawer-end'), isVisible('.kx-drawer-start')]).toEqual([true, false]);
  // Prevents only the first closing: the first Escape leaves the drawer open, and the second one
  // closes it.
  element.addEventListener('kxBeforeClose', (event) => event.preventDefault(), { once: true });
  page.find('.wanted').focus();
  await userEvent.keyboard('{Escape}');
  await page.settle();
  expect([element.endOpened, isVisible('.kx-drawer-end')]).toEqual([true, true]);
  await userEvent.keyboard('{Escape}');
  // The property changes only after the wait for kxBeforeClose, so it can't be compared right
  // after the key press.
  await expect.poll(() => element.endOpened).toBe(false);
  await page.settle();
  expect([isVisible('.kx-drawer-end'), focused()]).toEqual([false, 'opener']);
});

it('kx-drawer-layout closes a drawer that was set to closed while it was opening', async () => {
  await page.show(layout('end-display="overlay"'));
  const element = page.find('kx-drawer-layout');
  element.endOpened = true;
  // Visible doesn't mean fully open. Using settle() here would let the opening finish, and the
  // test would miss the case it is about.
  await expect.poll(() => isVisible('.kx-drawer-end')).toBe(true);
  element.endOpened = false;
  await page.settle();
  expect(isVisible('.kx-drawer-end')).toBe(false);
});

it('kx-drawer-layout does not move the focus when an open drawer changes its display mode', async () => {
  await page.show(layout('end-display="reflow"'));
  const element = page.find('kx-drawer-layout');
  page.find('#opener').focus();
  element.endOpened = true;
  await page.settle();
  // One place is outside the drawer and one inside. Neither is the autofocus field, so focusing
  // the drawer anew on a mode change would make the comparison fail.
  for (const place of ['#opener', '.first']) {
    page.find(place).focus();
    for (const display of ['overlay', 'reflow'] as const) {
      element.endDisplay = display;
      await page.settle();
      expect([display, document.activeElement]).toEqual([display, page.find(place)]);
    }
  }
});

const popup = (attributes = '', content = '<button class="in">Menu</button><button class="last">Help</button>') =>
  `<button id="opener">Open</button><kx-drawer-popup aria-label="Menu" ${attributes}>${content}</kx-drawer-popup>`;

/**
 * Focuses the opener before opening, so that tests can check where the focus goes on opening and
 * after closing.
 */
async function openPopup(attributes?: string, content?: string) {
  await page.show(popup(attributes, content));
  const element = page.find('kx-drawer-popup');
  page.find('#opener').focus();
  element.opened = true;
  await page.settle();
  return element;
}

/**
 * Clicks 20 pixels from the right and top edges of the window, away from a drawer at the left.
 */
const pressBeside = () =>
  userEvent.click(page.find('.kx-component-overlay'), { position: { x: window.innerWidth - 20, y: 20 } });

it('a modal kx-drawer-popup keeps the focus inside, closes when the user clicks beside it, and restores the focus', async () => {
  const element = await openPopup();
  expect([isVisible('.in'), focused()]).toEqual([true, 'in']);
  // From the first button, Shift+Tab must wrap to the last one, and Tab must lead back.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(focused()).toBe('last');
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('in');
  await pressBeside();
  await expect.poll(() => element.opened).toBe(false);
  await page.settle();
  expect([isVisible('.in'), focused()]).toEqual([false, 'opener']);
});

it('kx-drawer-popup applies a new modality while it is open', async () => {
  const element = await openPopup('modality="modeless" auto-dismiss="none"');
  // Only a modal drawer has this overlay behind it, so its presence shows the modality in effect.
  const isModal = () => document.querySelector('.kx-component-overlay') !== null;
  expect(isModal()).toBe(false);
  // Moves the focus out of the open drawer, which auto-dismiss="none" permits. The switch to modal
  // must then bring it back inside.
  page.find('#opener').focus();
  element.modality = 'modal';
  await page.settle();
  expect([isModal(), element.opened, focused()]).toEqual([true, true, 'in']);
  element.modality = 'modeless';
  await page.settle();
  expect([isModal(), element.opened]).toEqual([false, true]);
});

it('kx-drawer-popup does not move the focus if its modality changes while it closes', async () => {
  const element = await openPopup('modality="modeless" auto-dismiss="none"');
  page.find('#opener').focus();
  element.opened = false;
  // Lets the closing begin but not finish, so that the new modality arrives in between.
  await Promise.resolve();
  element.modality = 'modal';
  await page.settle();
  expect(focused()).toBe('opener');
});

it('kx-drawer-popup without controls takes the focus, and stays open with auto-dismiss="none"', async () => {
  const element = await openPopup('auto-dismiss="none"', 'Text');
  await userEvent.keyboard('{Tab}');
  // With no tab stop inside, the focus stays on the drawer element even after Tab.
  expect(document.activeElement).toBe(element);
  await pressBeside();
  await page.settle();
  expect([element.opened, element.checkVisibility()]).toEqual([true, true]);
  // Removes the drawer while it is open. Its overlay must go with it, although opened was never
  // set to false.
  page.host.replaceChildren();
  await page.settle();
  expect(document.querySelector('.kx-component-overlay, .kx-drawer')).toBeNull();
});

it('kx-drawer-popup ends its busy state when it is removed while closing', async () => {
  const element = await openPopup();
  element.opened = false;
  await Promise.resolve();
  // Confirms that the closing has begun before the element is removed.
  expect(element.ariaHidden).toBe('true');
  page.host.replaceChildren();
  // No expectation follows: the test relies on settle() coming to an end after the removal.
  await page.settle();
});

// "At once" adds the element back in the same task, "later" only after a timer, when work queued
// by the removal has had time to run.
it.each([
  ['at once', 'open'],
  ['later', 'open'],
  ['later', 'still opening'],
])('kx-drawer-popup opens again if it is added again %s after being removed while %s', async (when, state) => {
  const element = await openPopup('', '<button class="in">Menu</button>');
  // openPopup returns only after the opening has settled. To catch a drawer that is still opening,
  // it is closed and opened a second time, and the poll stops as soon as the content is visible.
  if (state !== 'open') {
    element.opened = false;
    await page.settle();
    element.opened = true;
    await expect.poll(() => isVisible('.in')).toBe(true);
  }
  element.remove();
  if (when === 'later') await new Promise((resolve) => setTimeout(resolve));
  page.host.append(element);
  await page.settle();
  expect(isVisible('.in')).toBe(true);
  // Reopening isn't enough: the drawer must still close normally afterwards, and its element must
  // be in the host.
  element.opened = false;
  await page.settle();
  expect([isVisible('.in'), page.host.contains(element)]).toEqual([false, true]);
});
