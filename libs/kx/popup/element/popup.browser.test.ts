/*
 * Drives `Popup` in a real browser and checks what a user would notice: where it stands, which
 * element has the focus, and when it opens or closes. Before each test the host gets a paragraph,
 * two buttons and an empty container, which `makePopup` usually turns into the widget. Its
 * listeners write the names of the events to the shared `steps` array, so a test can compare their
 * order. Animations are off unless a test asks for them, so many checks can follow `open()` or
 * `close()` directly. The others wait or poll, because a focus change, timer or animation finishes
 * later.
 */
import { createWidget, getWidget } from 'kxs/kxcomponentcore';
import { BridgedElement } from 'kxs/kxcustomelement';
import { Popup, type PopupWidgetOptions } from 'kxs/kxpopup';
import { ZOrderUtils } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { recentTouchEnd } from '../../kernel/dom/recentInput.ts';

const page = useTestPage();
/**
 * Listeners from `makePopup` push to this one array, so it is emptied in place between tests and
 * never replaced.
 */
const steps: string[] = [];

beforeEach(() => {
  steps.length = 0;
  page.host.innerHTML =
    '<p>Blank page</p><button id="first">First</button> <button id="second">Second</button><div id="popup"></div>';
  page.host.style.paddingBlockEnd = '400px';
});

/**
 * Searches the whole document and not just the host, because an open popup is moved to a layer
 * elsewhere.
 */
function find(selector: string): HTMLElement {
  const element = document.querySelector(selector);
  if (!(element instanceof HTMLElement)) throw new Error(`There is no ${selector}`);
  return element;
}

/**
 * The content must be there before the widget is created, because creation wraps the existing
 * child nodes in a content element. With `animation: null` there is no effect to wait for, and
 * `options` comes last so that a test can bring one back.
 */
function makePopup(options: PopupWidgetOptions = {}, content = '<input id="a"><input id="b">'): Popup {
  const element = find('#popup');
  element.innerHTML = content;
  for (const type of ['kxbeforeopen', 'kxopen', 'kxbeforeclose', 'kxclose']) {
    // Cuts off the "kx", so "kxbeforeopen" is logged as "beforeopen".
    element.addEventListener(type, () => steps.push(type.slice(2)));
  }
  return createWidget(Popup, element, { animation: null, ...options });
}

/** Scrolls like a user with a mouse wheel. */
function scroll(element: Element, distance: number): void {
  // A dispatched wheel event announces the user's action but doesn't move anything, because
  // browsers don't scroll for synthetic events. The next line does the scrolling.
  element.dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
  element.scrollBy(0, distance);
}

const getFocusedId = () => document.activeElement?.id;

describe('Popup', () => {
  it('opens beside its launcher, keeps the focus inside, and returns the focus to the launcher when it closes', async () => {
    const popup = makePopup();
    find('#first').focus();
    popup.open();
    const [launcher, card] = [find('#first'), find('#popup')].map((element) => element.getBoundingClientRect());
    // By default the popup's top start corner lies on the launcher's bottom start corner, so it
    // shares the left edge and begins where the button ends.
    expect([card?.left, card?.top]).toEqual([launcher?.left, launcher?.bottom]);
    const stops = [getFocusedId()];
    // The focus starts on "a". Tab goes to "b" and then wraps to "a", and Shift+Tab wraps back to
    // "b". F6 goes out to the launcher and, pressed again, back to "a". Escape closes the popup
    // from there. That makes seven stops for six keys.
    for (const keys of ['{Tab}', '{Tab}', '{Shift>}{Tab}{/Shift}', '{F6}', '{F6}', '{Escape}']) {
      await userEvent.keyboard(keys);
      stops.push(getFocusedId());
    }
    expect(stops).toEqual(['a', 'b', 'a', 'b', 'first', 'a', 'first']);
    // The popup has left its layer again and is back in its original parent.
    expect([popup.isOpen(), find('#popup').parentElement, ZOrderUtils.hasPopupsOpen()]).toEqual([
      false,
      page.host,
      false,
    ]);
    expect(steps).toEqual(['beforeopen', 'open', 'beforeclose', 'close']);
    popup.destroy();
    // Destroying the widget removes the wrapper around the content, so the original markup must
    // come back unchanged.
    expect(find('#popup').innerHTML).toBe('<input id="a"><input id="b">');
  });

  it('moves the focus to the next element if its launcher is removed', async () => {
    const popup = makePopup();
    find('#first').focus();
    popup.open();
    find('#first').remove();
    popup.close();
    await vi.waitFor(() => expect([popup.isOpen(), getFocusedId()]).toEqual([false, 'second']));
  });

  it('lets the Tab key continue from the pressed text if nothing had the focus', async () => {
    // An empty list still counts as an animation, so closing goes through `startAnimation`
    // although there is nothing to play.
    const popup = makePopup({ animation: { open: { effect: 'fadeIn', duration: '100ms' }, close: [] } });
    // The order is now First, text, Second. Tab can reach "second" only if it continues from the
    // text; from the start of the page it would reach "first".
    find('#first').after(find('p'));
    // An earlier test may have used touch.
    await expect.poll(recentTouchEnd).toBe(false);
    await userEvent.click(find('p'));
    popup.open();
    find('#b').focus();
    // The focus moved inside while the popup was still fading in. Escape has to wait for the end
    // of the opening, because a close request before that would only be queued.
    await expect.poll(() => steps).toContain('open');
    await userEvent.keyboard('{Escape}');
    await expect.poll(() => [popup.isOpen(), document.activeElement]).toEqual([false, document.body]);
    await userEvent.keyboard('{Tab}');
    expect(getFocusedId()).toBe('second');
  });

  // A pressed button takes the focus itself. The paragraph can't, so the focus goes back to the
  // launcher.
  it.each([
    ['#second', 'second'],
    ['p', 'first'],
  ])('closes when the user presses %s, and leaves the focus on %s', async (pressed, expected) => {
    const popup = makePopup();
    popup.open('#first');
    // Neither a click on the launcher nor one inside the popup counts as turning to another part
    // of the page.
    await userEvent.click(find('#first'));
    await userEvent.click(find('#a'));
    expect(popup.isOpen()).toBe(true);
    await userEvent.click(find(pressed));
    await vi.waitFor(() => expect([popup.isOpen(), getFocusedId()]).toEqual([false, expected]));
  });

  it('blocks the page while it is modal, even if its modality changes while it is open', async () => {
    const popup = makePopup({ initialFocus: 'none' });
    find('#first').focus();
    popup.open('#first');
    const countOverlays = () => document.querySelectorAll('.kx-component-overlay').length;
    // Since the focus stays outside, the launcher refers to the popup as its description.
    // Otherwise a screen reader user might not learn of it.
    expect([getFocusedId(), find('#first').getAttribute('aria-describedby'), countOverlays()]).toEqual([
      'first',
      'popup',
      0,
    ]);
    popup.option('modality', 'modal');
    expect(countOverlays()).toBe(1);
    popup.close();
    expect(find('#first').hasAttribute('aria-describedby')).toBe(false);
    popup.open('#first');
    // "none" can't apply to a modal popup, because the page is blocked. The popup element itself
    // gets the focus instead.
    expect(getFocusedId()).toBe('popup');
    // In the modeless case F6 moves to the launcher and leaves the popup open. Here it has to
    // close the popup to get there.
    await userEvent.keyboard('{F6}');
    expect([popup.isOpen(), getFocusedId(), countOverlays()]).toEqual([false, 'first', 0]);
  });

  it.each(['modal', 'modeless'] as const)(
    'still handles keys after the focused control is disabled or removed (%s)',
    async (modality) => {
      const popup = makePopup({ modality }, '<input id="a"><button id="b">Save</button>');
      popup.open('#first');
      const save = find('#b');
      for (const loseFocus of [() => save.toggleAttribute('disabled', true), () => save.remove()]) {
        // The first round leaves the button disabled, and a disabled button can't take the focus
        // in the second round.
        save.removeAttribute('disabled');
        save.focus();
        loseFocus();
        await userEvent.keyboard('x');
        await userEvent.keyboard('{Tab}');
        expect([popup.isOpen(), getFocusedId()]).toEqual([true, 'a']);
      }
      // Tab has just put the focus on "a", so this removes the focused control and the last one in
      // the popup.
      find('#a').remove();
      await userEvent.keyboard('{Escape}');
      expect(popup.isOpen()).toBe(false);
    },
  );

  it('ignores the Tab key if the focus was never inside', async () => {
    makePopup({ initialFocus: 'none' }).open('#second');
    await userEvent.keyboard('{Tab}');
    expect(getFocusedId()).toBe('first');
  });

  it('lets listeners prevent closing, except when it moves to another launcher', () => {
    const popup = makePopup({ beforeClose: () => false }, 'Hello');
    popup.open('#first', { my: 'start top', at: 'end top' });
    popup.close();
    expect(popup.isOpen()).toBe(true);
    steps.length = 0;
    // Moving to another launcher closes the popup without asking `beforeClose`, so "beforeclose"
    // is missing from the steps. The alignment from the first opening stays in force, and the
    // popup stands to the right of the second button.
    popup.open('#second');
    expect(steps).toEqual(['close', 'beforeopen', 'open']);
    expect(find('#popup').getBoundingClientRect().left).toBe(find('#second').getBoundingClientRect().right);
    // Destruction does ask the listeners, but ignores their refusal.
    popup.destroy();
    expect(ZOrderUtils.hasPopupsOpen()).toBe(false);
  });

  it('opens beside the current launcher, even after the alignment has changed', () => {
    const popup = makePopup({}, 'Hello');
    popup.open('#first');
    // This position has no `of`, so the popup keeps its current target and still counts as
    // standing beside its launcher. The next opening can therefore replace the first button with
    // the second.
    popup.option('position', { my: 'start top', at: 'end top' });
    popup.close();
    popup.open('#second');
    expect(find('#popup').getBoundingClientRect().left).toBe(find('#second').getBoundingClientRect().right);
    popup.close();
  });

  it('is covered by an alert, which stays open when the popup closes', async () => {
    page.host.append(Object.assign(document.createElement('div'), { id: 'alert', textContent: 'Offline' }));
    const popup = makePopup({ modality: 'modal' });
    const alert = createWidget(Popup, find('#alert'), { modality: 'modal', layerLevel: 'topLevel', animation: null });
    popup.open('#first');
    alert.open();
    // This click is outside the popup, yet it must not dismiss it, because it lands in a layer
    // above.
    await userEvent.click(find('#alert'));
    expect([popup.isOpen(), alert.isOpen()]).toEqual([true, true]);
    popup.close();
    expect([popup.isOpen(), alert.isOpen()]).toEqual([false, true]);
    alert.close();
  });

  it('ignores Escape while an input method composes a word', () => {
    const popup = makePopup();
    popup.open('#first');
    const press = (isComposing: boolean) =>
      find('#a').dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, isComposing }));
    press(true);
    expect(popup.isOpen()).toBe(true);
    press(false);
    expect(popup.isOpen()).toBe(false);
  });

  it('while opening, ignores another open request and queues a close request', async () => {
    const effects = { effect: 'fadeIn', duration: '50ms' };
    const popup = makePopup({ animation: { open: effects, close: { ...effects, effect: 'fadeOut' } } });
    popup.open('#first');
    popup.open('#second');
    popup.close();
    // The second `open()` left no trace, and the close request waits until the opening is
    // finished.
    expect(steps).toEqual(['beforeopen']);
    await vi.waitFor(() => expect(steps).toEqual(['beforeopen', 'open', 'beforeclose', 'close']));
    popup.open('#first');
    // The popup is destroyed in the middle of its fade. The service can close it only after the
    // opening ends, hence the wait.
    popup.destroy();
    await vi.waitFor(() => expect(ZOrderUtils.hasPopupsOpen()).toBe(false));
  });

  it('can be opened after an invalid selector has caused an error', async () => {
    const popup = makePopup();
    // "#1" is not a valid CSS selector, because an identifier can't begin with a digit. After the
    // error `open()` resets the status to closed; otherwise the next call would return early.
    expect(() => popup.open('#1')).toThrow();
    await page.settle();
    popup.open('#first');
    expect(popup.isOpen()).toBe(true);
  });

  it('can be closed by a listener of its open event', async () => {
    // The service hasn't finished opening when this listener runs, so the close request is
    // repeated in a microtask. The test has to settle before it looks.
    const popup = makePopup({ open: () => popup.close() });
    popup.open('#first');
    await page.settle();
    expect([popup.isOpen(), ZOrderUtils.hasPopupsOpen()]).toEqual([false, false]);
  });

  it('leaves room for its tail, which points to the launcher', () => {
    const popup = makePopup({ tail: 'simple', position: { my: 'start center', at: 'end center' } });
    popup.open('#first');
    const launcher = find('#first').getBoundingClientRect();
    const card = find('#popup');
    // The tail takes up the 4 pixels between the launcher's right edge and the card.
    expect(card.getBoundingClientRect().left - launcher.right).toBe(4);
    const tail = find('.kx-popup-tail-left-middle.kx-popup-tail').getBoundingClientRect();
    expect(Math.abs(tail.top + tail.height / 2 - launcher.top - launcher.height / 2)).toBeLessThan(2);
    const countTailElements = () =>
      document.querySelectorAll('.kx-popup-layer.kx-popup-tail-simple, .kx-popup-tail').length;
    // One match is the layer, which carries the name of the tail as a class, and the other is the
    // tail element.
    expect(countTailElements()).toBe(2);
    popup.option('tail', 'none');
    expect(countTailElements()).toBe(0);
    popup.close();
  });

  describe('when rows are added above its launcher', () => {
    const topOf = (selector: string) => Math.round(find(selector).getBoundingClientRect().top);
    // The place where the popup's top would be if it followed the launcher.
    const followed = () => Math.round(find('#first').getBoundingClientRect().bottom);

    /** Opens a popup in a list that is scrolled by 40 pixels, and points at it with the mouse. */
    async function openInList(): Promise<Popup> {
      // Without `overflow-anchor: none` the browser might adjust the scroll position itself when
      // the rows above grow, and the launcher would not move as expected.
      page.host.style.cssText = 'block-size: 300px; overflow: auto; overflow-anchor: none; padding: 0';
      find('p').style.blockSize = '100px';
      // Makes the content much taller than the list, so that it can scroll.
      find('#second').style.marginBlockEnd = '900px';
      page.host.scrollTop = 40;
      const popup = makePopup();
      popup.open('#first');
      for (const id of ['#a', '#b']) await userEvent.hover(find(id));
      return popup;
    }

    it.each<[string, (popup: Popup) => unknown]>([
      ['resizes the window', () => window.dispatchEvent(new Event('resize'))],
      ['types in the launcher', () => find('#first').dispatchEvent(new KeyboardEvent('keydown', { bubbles: true }))],
      ['causes a refresh', (popup) => popup.refresh()],
      // Must be the last case, because the scrolling counts as recent for a while.
      ['scrolls', () => scroll(page.host, 10)],
    ])('stays in its place under the mouse until the user %s', async (_title, act) => {
      const popup = await openInList();
      const top = topOf('#popup');
      // The paragraph grows by 40 pixels and the list scrolls back by 20, so the launcher ends up
      // 60 pixels lower while the popup keeps its `top`.
      find('p').style.blockSize = '140px';
      // The list scrolls by itself. It can't hold the launcher in its place.
      page.host.scrollTop = 20;
      await new Promise((resolve) => setTimeout(resolve, 100));
      expect([topOf('#popup'), followed()]).toEqual([top, top + 60]);
      await act(popup);
      await expect.poll(() => topOf('#popup')).toBe(followed());
      popup.close();
    });

    it('stays open under the mouse although the launcher has left the view, and closes when it is hidden', async () => {
      const popup = await openInList();
      // Pushes the launcher below the visible 300 pixels of the list.
      find('p').style.blockSize = '600px';
      await new Promise((resolve) => setTimeout(resolve, 100));
      // A change in the popup's own size must not close it either.
      find('#a').style.blockSize = '100px';
      await new Promise((resolve) => setTimeout(resolve, 100));
      expect(popup.isOpen()).toBe(true);
      find('#first').hidden = true;
      await vi.waitFor(() => expect(popup.isOpen()).toBe(false));
    });
  });

  it('follows its launcher when the user folds away what is above', async () => {
    // The click on the fold button is outside the popup and would otherwise dismiss it.
    const popup = makePopup({ autoDismiss: 'none' });
    find('p').style.blockSize = '140px';
    const fold = document.createElement('button');
    fold.addEventListener('click', () => find('p').remove());
    page.host.prepend(fold);
    popup.open('#first');
    await new Promise((resolve) => setTimeout(resolve, 400));
    await userEvent.click(fold);
    await new Promise((resolve) => setTimeout(resolve, 400));
    const gap = find('#popup').getBoundingClientRect().top - find('#first').getBoundingClientRect().bottom;
    expect([popup.isOpen(), Math.round(gap)]).toEqual([true, 0]);
    popup.close();
  });

  it('follows its launcher while the page settles after the click', async () => {
    // The spy still calls the real clock while its argument is evaluated, so time stops at the
    // present moment. A period measured with this clock can't run out, however slow the test is.
    vi.spyOn(performance, 'now').mockReturnValue(performance.now());
    const popup = makePopup();
    popup.open('#first');
    page.host.style.paddingBlockStart = '60px';
    const [getTop, getBottom] = [
      () => find('#popup').getBoundingClientRect().top,
      () => find('#first').getBoundingClientRect().bottom,
    ];
    await expect.poll(() => getTop() - getBottom()).toBe(0);
    popup.close();
    vi.restoreAllMocks();
  });

  it('restores the focus to a launcher that was scrolled out of view, and scrolls back only when it is used again', async () => {
    page.host.style.cssText = 'block-size: 100px; overflow: auto';
    const below = document.createElement('div');
    below.style.blockSize = '400px';
    page.host.append(below);
    const popup = makePopup();
    popup.open('#first');
    // The filler below lets the list scroll far enough to hide the launcher. The refresh then
    // finds the target clipped and closes the popup from a timer.
    page.host.scrollTop = 200;
    popup.refresh();
    await page.settle();
    // The scroll position is still 200, so the focus returned without pulling the launcher into
    // view.
    expect([popup.isOpen(), getFocusedId(), page.host.scrollTop]).toEqual([false, 'first', 200]);
    popup.open('#first');
    await page.settle();
    expect([popup.isOpen(), page.host.scrollTop < 100]).toEqual([true, true]);
    popup.close();
  });

  it('reads its alignment from attributes, even if they set only one direction', async () => {
    const popup = await page.show('<kx-popup position.my="end bottom" position.at.horizontal="end"></kx-popup>');
    // `at.vertical` has no attribute, so its "bottom" comes from the default position.
    expect(popup.position).toMatchObject({
      my: { horizontal: 'end', vertical: 'bottom' },
      at: { horizontal: 'end', vertical: 'bottom' },
    });
  });

  it('works as a custom element', async () => {
    page.host.innerHTML = '<button id="first">First</button><kx-popup id="popup" tail="simple"><b>Hello</b></kx-popup>';
    await page.settle();
    const element = find('kx-popup');
    if (!(element instanceof BridgedElement)) throw new Error('The tag is not registered');
    // The element's type doesn't declare the widget's methods, so they are looked up by name and
    // called with the element as `this`.
    const call = (name: string, ...parameters: unknown[]) => Reflect.get(element, name).apply(element, parameters);
    const onEvent = vi.fn();
    element.addEventListener('kxOpen', onEvent);
    // The widget already exists at this point, but it is closed and its content is hidden.
    expect([element.checkVisibility(), getWidget(element, Popup)?.isOpen()]).toEqual([false, false]);
    call('open', '#first');
    await vi.waitFor(() => expect([call('isOpen'), onEvent.mock.calls.length]).toEqual([true, 1]));
    expect([element.checkVisibility(), element.textContent]).toEqual([true, 'Hello']);
    // When its original place is removed from the page, the popup closes.
    page.host.replaceChildren();
    await vi.waitFor(() => expect(ZOrderUtils.hasPopupsOpen()).toBe(false));
  });
});
