/*
 * Drives the shared popup service in a real browser, against a small page that is rebuilt before
 * each test. The `open` helper opens one of the two popups and logs its callbacks in `steps`, so
 * tests can check the order of events across both popups. Opening from a button inside `outer`
 * nests `inner` in it. Callbacks that return a pending `Deferred` hold a popup in its opening or
 * closing state until the test resolves them. Popups must be closed after each test, because the
 * service outlives the page content.
 */
import { bindNodes, DataBindingProvider } from 'kxs/kxbinding';
import { BaseComponent, createWidget } from 'kxs/kxcomponentcore';
import { Logger } from 'kxs/kxlogger';
import { observable } from 'kxs/kxobservable';
import { type OpenOptions, type PopupEvents, PopupService, ZOrderUtils } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Deferred } from '../kernel/deferred.ts';

const { STATUS } = ZOrderUtils;
const service = PopupService.getInstance();

describe('PopupService', () => {
  const page = useTestPage();
  let steps: string[];

  beforeEach(() => {
    steps = [];
    page.host.innerHTML = `
      <input id="outside"><p>Text</p>
      <button id="launcher">Open</button>
      <section><div id="outer">Outer <button id="inside">More</button></div><i></i></section>
      <div id="inner">Inner <input></div>`;
    // Popups start hidden, as the service's default way of opening shows them by clearing
    // `hidden`.
    for (const popup of ['outer', 'inner'].map(find)) popup.hidden = true;
  });

  afterEach(() => {
    // Closes the nested popup first. Closing does nothing for a popup that isn't open, but `find`
    // throws if an element is gone, so tests that remove a popup from the page must put it back.
    for (const popup of ['inner', 'outer'].map(find)) service.close({ popup });
  });

  const find = (id: string) => {
    const element = document.getElementById(id);
    if (!element) throw new Error(`No element ${id}`);
    return element;
  };

  const findOverlay = () => document.querySelector('.kx-component-overlay');

  function open(id: string, launcher: string, options: Partial<OpenOptions> = {}): HTMLElement {
    const popup = find(id);
    const logStep = (step: string) => () => void steps.push(`${id} ${step}`);
    const events: PopupEvents = {
      afterOpen: logStep('opened'),
      afterClose: logStep('closed'),
      close: () => service.close({ popup }),
      refresh: logStep('placed'),
      ...options.events,
    };
    const position = { my: 'left top', at: 'left bottom', of: `#${launcher}` };
    // `events` comes after the spread options. Otherwise `options.events` would replace the merged
    // callbacks, and the popup would no longer log its steps.
    service.open({ popup, launcher: find(launcher), position, layerSelectors: 'kx-popup-layer', ...options, events });
    return popup;
  }

  it('moves popups into layers above their launchers, and closes them together', () => {
    const outer = open('outer', 'launcher');
    const inner = open('inner', 'inside');
    expect(inner.parentElement?.id).toBe('inner_layer');
    // The launcher is inside `outer`, so the new layer goes into the layer of `outer`, next to the
    // popup itself and not inside it.
    expect(inner.parentElement?.parentElement).toBe(find('outer_layer'));
    expect(outer.getBoundingClientRect().top).toBe(find('launcher').getBoundingClientRect().bottom);
    expect(ZOrderUtils.compareStackingContexts(inner, outer)).toBe(1);
    expect(ZOrderUtils.findOpenPopups()).toEqual([outer, inner]);
    expect(() => ZOrderUtils.addToAncestorLayer(inner, null, 'none', '')).toThrow('already open - id: inner');
    service.close({ popup: outer });
    // Closing only the outer popup closes the inner one too, and the inner one finishes first.
    expect(steps).toEqual(['outer opened', 'inner opened', 'inner closed', 'outer closed']);
    expect([outer, inner].map(({ hidden }) => hidden)).toEqual([true, true]);
    // Both popups return to exactly where they were in the page, and no placeholder is left
    // behind.
    expect(page.host.querySelector('section')?.firstElementChild).toBe(outer);
    expect(page.host.lastElementChild).toBe(inner);
    expect(page.host.querySelector('kx-surrogate')).toBeNull();
  });

  it('keeps the focus out of a popup that is closing', async () => {
    const closeAnimation = new Deferred<void>();
    const events = { beforeClose: () => closeAnimation.promise };
    const popup = open('outer', 'launcher', { modality: 'modal', events });
    // The popup stays visible in its closing state, because `beforeClose` returned a promise that
    // is still pending.
    service.close({ popup });
    // Nothing has the focus.
    await userEvent.keyboard('{Tab}');
    expect(popup.contains(document.activeElement)).toBe(false);
    find('launcher').focus();
    // The service prevents the default action of `mousedown` in a closing popup, so this click
    // leaves the focus on the launcher.
    await userEvent.click(find('inside'));
    closeAnimation.resolve();
    await vi.waitFor(() => expect(popup.hidden).toBe(true));
    expect(document.activeElement?.id).toBe('launcher');
  });

  it('blocks the page below a modal popup', async () => {
    const keys: string[] = [];
    page.host.addEventListener('keydown', ({ key }) => keys.push(key));
    const popup = open('inner', 'launcher', { modality: 'modal' });
    expect(ZOrderUtils.isAboveTopModalLayer(find('outside'))).toBe(false);
    expect(ZOrderUtils.isAboveTopModalLayer(popup)).toBe(true);
    find('outside').focus();
    await userEvent.keyboard('a');
    popup.querySelector('input')?.focus();
    await userEvent.keyboard('b');
    // The key `a` reaches neither the page's listener nor the outside field. The key `b` is typed
    // into the popup, but the host element doesn't see it either.
    expect([keys, popup.querySelector('input')?.value]).toEqual([[], 'b']);
    expect(find('outside')).toHaveProperty('value', '');
    expect(document.elementFromPoint(5, 5)).toBe(findOverlay());
    // Changing the modality of an open popup takes effect at once: the overlay disappears, and the
    // page receives keys again.
    service.changeOptions({ popup, modality: 'modeless' });
    expect([findOverlay(), popup.parentElement?.ariaModal]).toEqual([null, null]);
    find('outside').focus();
    await userEvent.keyboard('c');
    expect(keys).toEqual(['c']);
  });

  it('leaves keys to a modal dialog of the browser above the popups', async () => {
    const autoDismiss = vi.fn();
    open('outer', 'launcher', { modality: 'modal', events: { autoDismiss } });
    const dialog = document.createElement('dialog');
    dialog.innerHTML = '<input>';
    page.host.append(dialog);
    // The browser shows this dialog above all other content, including the modal popup. Typing in
    // it must neither be blocked nor count as leaving the popup.
    dialog.showModal();
    await userEvent.keyboard('secret');
    expect([dialog.querySelector('input')?.value, autoDismiss.mock.calls]).toEqual(['secret', []]);
  });

  it('reports presses and focus changes anywhere on the page while popups are open', async () => {
    const received: string[] = [];
    const autoDismiss = ({ type, target }: { readonly type: string; readonly target: EventTarget | null }) =>
      void received.push(`${type} ${target instanceof Element ? target.localName : ''}`);
    const popup = open('inner', 'launcher', { events: { autoDismiss } });
    await userEvent.click(find('outside'));
    expect(received).toEqual(['mousedown input', 'focus input']);
    // A paragraph can't take the focus, so this click reports only the press.
    await userEvent.click(page.host.querySelector('p') ?? page.host);
    expect(received.slice(2)).toEqual(['mousedown p']);
    service.close({ popup });
    await userEvent.click(find('outside'));
    // Still the two events of the first click and the one of the second: nothing is reported after
    // the popup has closed.
    expect(received).toHaveLength(3);
  });

  it('notifies widgets when their popup moves, opens and closes', () => {
    class Chart extends BaseComponent {
      override _NotifyAttached = () => void steps.push('attached');
      override _NotifyDetached = () => void steps.push('detached');
      override _NotifyShown = () => void steps.push('shown');
      override _NotifyHidden = () => void steps.push('hidden');
    }
    const chart = createWidget(Chart, find('outer'), {});
    const popup = open('outer', 'launcher');
    service.close({ popup });
    chart.destroy();
    const moved = ['detached', 'attached'];
    // Moving an element into its layer or back detaches and attaches its widgets. Widgets hear
    // that they are shown or hidden before the owner's callback runs. The slice leaves out
    // anything that destroying the chart adds.
    expect(steps.slice(0, 8)).toEqual([...moved, 'shown', 'outer opened', ...moved, 'hidden', 'outer closed']);
  });

  it('repositions popups once for a burst of scroll events', async () => {
    open('outer', 'launcher');
    open('inner', 'inside');
    steps = [];
    for (let count = 0; count < 20; count++) window.dispatchEvent(new Event('scroll'));
    await vi.waitFor(() => expect(steps).toEqual(['inner placed', 'outer placed']));
    // Leaves time for a second round of positioning, which would show that the burst wasn't merged
    // into one.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(steps).toHaveLength(2);
  });

  it.each([
    {
      title: 'covers the place of a popup for a moment if its launcher is removed, also right after a press in it',
      covers: 1,
      // The delay lets the click finish before the launcher goes.
      defer: (remove: () => void) => void setTimeout(remove, 50),
    },
    {
      title: 'leaves the page usable if a press in a popup removes its launcher',
      covers: 0,
      // Removes the launcher within the click event itself.
      defer: (remove: () => void) => remove(),
    },
  ])('$title', async ({ defer, covers }) => {
    const popup = open('outer', 'launcher');
    const findCovers = () => page.host.querySelectorAll('.kx-popup-cover').length;
    const found = new Promise<number>((resolve) => {
      const remove = () => {
        find('launcher').remove();
        service.close({ popup });
        // Counts in a microtask, which runs after the synchronous part of closing but before any
        // timer could take a cover away again.
        queueMicrotask(() => resolve(findCovers()));
      };
      find('inside').addEventListener('click', () => defer(remove), { once: true });
    });
    await userEvent.click(find('inside'));
    expect(await found).toBe(covers);
    await expect.poll(findCovers).toBe(0);
  });

  it('keeps a popup in its place while the user is pressing something in it', async () => {
    open('outer', 'launcher');
    steps = [];
    const point = (type: string) => find('inside').dispatchEvent(new PointerEvent(type, { bubbles: true }));
    point('pointerdown');
    window.dispatchEvent(new Event('scroll'));
    // The scroll event alone would have repositioned the popup by now. The pending press holds
    // that back until `pointerup`, which then leads to a single placement.
    await new Promise((resolve) => setTimeout(resolve, 150));
    expect(steps).toEqual([]);
    point('pointerup');
    await vi.waitFor(() => expect(steps).toEqual(['outer placed']));
  });

  it('keeps screen readers in a modal dialog, unless another popup belongs to it', () => {
    const dialog = find('outer');
    dialog.role = 'dialog';
    open('outer', 'launcher', { modality: 'modal' });
    expect(dialog.ariaModal).toBe('true');
    // Tries a popup with the default modality and a modal one at the top level. Both are launched
    // from inside the dialog, so `aria-modal` must go while they are open, or screen readers
    // couldn't reach them.
    for (const options of [{}, { modality: 'modal', layerLevel: 'topLevel' }]) {
      const popup = open('inner', 'inside', options);
      expect(dialog.ariaModal).toBeNull();
      service.close({ popup });
      expect(dialog.ariaModal).toBe('true');
    }
    service.close({ popup: dialog });
    expect(dialog.ariaModal).toBeNull();
  });

  it('goBack has the same effect as Escape on the topmost popup that the user can close', () => {
    const popup = open('outer', 'launcher', { modality: 'modal' });
    open('inner', 'inside');
    find('inside').focus();
    const keys: string[] = [];
    // Handling the key and preventing its default action keeps the popup open, though `goBack`
    // still returns true.
    popup.addEventListener('keydown', (event) => {
      keys.push(event.key);
      event.preventDefault();
    });
    expect([service.goBack(), keys, steps.at(-1)]).toEqual([true, ['Escape'], 'inner opened']);
    // Without a modality, `outer` no longer counts as a popup the user can close. `inner` has
    // neither a modality nor an `autoDismiss` callback, so nothing is left for `goBack`.
    service.changeOptions({ popup, modality: 'none' });
    expect(service.goBack()).toBe(false);
    // An `autoDismiss` callback is enough to make `inner` eligible. Its `close` callback now only
    // logs, which shows that the service leaves closing to the owner.
    service.changeOptions({ popup: find('inner'), events: { autoDismiss() {}, close: () => steps.push('left') } });
    expect([service.goBack(), steps.at(-1)]).toEqual([true, 'left']);
  });

  it.each([
    ['the back button', 'modal', 'outside', () => service.goBack()],
    ['the back button', 'none', 'outside', () => service.goBack()],
    ['Escape', 'modal', 'outside', () => userEvent.keyboard('{Escape}')],
    ['Escape', 'none', 'inside', () => userEvent.keyboard('{Escape}')],
  ])('lets %s close a popup that is still opening (modality: %s)', async (_, modality, focused, leave) => {
    const keys = vi.fn();
    const below = open('outer', 'launcher');
    below.addEventListener('keydown', keys);
    onTestFinished(() => below.removeEventListener('keydown', keys));
    const openAnimation = new Deferred<void>();
    const popup = open('inner', 'inside', {
      modality,
      events: { beforeOpen: () => openAnimation.promise, autoDismiss() {} },
    });
    find(focused).focus();
    // `goBack` returns true and typing a key resolves to undefined, so this check suits both ways
    // of leaving.
    expect(await leave()).not.toBe(false);
    // The request is only remembered for now. The popup opens completely first and closes right
    // after that, so its callbacks stay paired.
    expect([ZOrderUtils.getStatus(popup), steps]).toEqual([STATUS.OPENING, ['outer opened']]);
    openAnimation.resolve();
    await vi.waitFor(() => expect(steps).toEqual(['outer opened', 'inner opened', 'inner closed']));
    // The popup below must not receive the Escape that was meant for the one still opening.
    expect(keys).not.toHaveBeenCalled();
  });

  it('ends the bindings of an open popup together with those of its original place', () => {
    const text = observable('before');
    const section = page.host.querySelector('section') ?? page.host;
    find('outer').setAttribute(':title', '[[text]]');
    const end = bindNodes(section, { $data: { text } });
    const popup = open('outer', 'launcher');
    text.value = 'open';
    expect(popup.title).toBe('open');
    // The popup is in its layer at this point, outside the section. Cleaning the section must
    // still end its bindings, so the next change of the text no longer arrives.
    DataBindingProvider.getInstance().__CleanNode(section);
    text.value = 'cleaned';
    expect(popup.title).toBe('open');
    end();
  });

  it('closes popups when their part of the page is removed', async () => {
    const popup = open('outer', 'launcher', { modality: 'modal' });
    const section = page.host.querySelector('section');
    section?.remove();
    await vi.waitFor(() => expect(ZOrderUtils.getStatus(popup)).toBe(STATUS.CLOSE));
    // The popup went back to its place although the section is detached from the document.
    expect([popup.isConnected, popup.parentElement, findOverlay()]).toEqual([false, section, null]);
    if (section) page.host.append(section);
  });

  it('can reopen a popup after its original place was removed', async () => {
    const popup = open('outer', 'launcher');
    page.host.querySelector('section')?.replaceChildren();
    // Its place is gone too, so the closed popup ends up without a parent.
    await vi.waitFor(() => expect([ZOrderUtils.getStatus(popup), popup.parentNode]).toEqual([STATUS.CLOSE, null]));
    service.open({ popup, layerSelectors: 'kx-popup-layer', events: {} });
    expect(popup.checkVisibility()).toBe(true);
    service.close({ popup });
    // Puts the popup back into the page, where the cleanup looks it up by id.
    page.host.append(popup);
  });

  it('closes a popup again if opening it fails', async () => {
    const errors: unknown[] = [];
    Logger.option('writer', { error: (...message) => errors.push(message) });
    try {
      const failing = { beforeOpen: () => Promise.reject(new Error('No content')) };
      const popup = open('inner', 'launcher', { modality: 'modal', events: failing });
      expect(ZOrderUtils.getStatus(popup)).toBe(STATUS.OPENING);
      // A custom `beforeOpen` replaces the default showing, so the test shows the popup itself. It
      // can then take the focus, which must return to the launcher after the failure.
      popup.hidden = false;
      popup.querySelector('input')?.focus();
      await vi.waitFor(() => expect(steps).toEqual(['inner closed']));
      expect(errors).toEqual([['Error before open popup:\n%o', new Error('No content')]]);
      expect([findOverlay(), document.activeElement]).toEqual([null, find('launcher')]);
      const failToShow = () => {
        throw new Error('No place');
      };
      open('inner', 'launcher', { modality: 'modal', events: { beforeOpen: failToShow } });
      // An exception while the popup is still hidden undoes the opening synchronously, so there is
      // nothing to wait for.
      expect([findOverlay(), ZOrderUtils.getStatus(popup)]).toEqual([null, STATUS.CLOSE]);
      open('inner', 'launcher');
      expect(ZOrderUtils.getStatus(popup)).toBe(STATUS.OPEN);
      // A rejected `beforeClose` is logged, but the popup closes all the same.
      service.close({ popup, events: { beforeClose: failing.beforeOpen } });
      await vi.waitFor(() => expect(ZOrderUtils.getStatus(popup)).toBe(STATUS.CLOSE));
    } finally {
      Logger.option('writer', undefined);
    }
  });
});
