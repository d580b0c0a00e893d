/*
 * Operates the search field in a browser with keys and clicks, and checks its value, its events
 * and the suggestions. The helper `show` puts a field on the test page and records each
 * kxValueAction in `events`, as a pair of the value and the key of the row. The tests wait for the
 * page to settle, or poll for a condition where answers are held back or may come later. The last
 * group runs with the device mode 'phone', in which the suggestions fill the screen.
 */
import { run } from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Config } from 'kxs/kxconfig';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxinputsearch';

const page = useTestPage();
/**
 * There are 31 matches for "mallow", more than the 12 that are shown. Just the first begins with
 * "ma"; the others contain it further on.
 */
const names = ['Mallow', ...Array.from({ length: 30 }, (_each, index) => `Little Mallow ${index + 1}`)];
const createProvider = () =>
  new ArrayDataProvider<object>(
    names.map((label, value) => ({ label, value })),
    { keyAttributes: 'value', textFilterAttributes: ['label'] },
  );

let events: unknown[];

async function show(suggestions: ArrayDataProvider<object> | null = createProvider()) {
  const search = await page.show('<kx-input-search aria-label="Find"></kx-input-search>', { suggestions });
  events = [];
  search.addEventListener('kxValueAction', (event) => {
    const { value, itemContext } = event instanceof CustomEvent ? event.detail : {};
    // The key is undefined if a text was submitted without a suggestion.
    events.push([value, itemContext?.metadata.key]);
  });
  return search;
}

const field = () => page.find('.kx-inputsearch-input');
/**
 * Gives false for anything but an input, so that a comparison with a text fails instead of
 * throwing.
 */
const textOf = (element: Element) => element instanceof HTMLInputElement && element.value;
const rows = () => [...document.querySelectorAll('.kx-listbox-drop-layer [role=option]')];
const isOpen = () => document.querySelector('.kx-listbox-drop-layer') !== null;

afterEach(() => vi.restoreAllMocks());

it('completes the typed text, and submits the displayed text on Enter', async () => {
  const search = await show();
  search.focus();
  await userEvent.keyboard('ma');
  await page.settle();
  // The completion adds "llow" to the typed letters and leaves their lower case alone. The row's
  // own spelling is used once it is submitted.
  await expect.poll(() => textOf(field())).toBe('mallow');
  expect([rows().length, rows()[0]?.querySelector('mark')?.textContent]).toEqual([12, 'Ma']);
  const result = await run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] });
  expect(result.violations.map(({ id, nodes }) => `${id} ${nodes[0]?.html}`)).toEqual([]);
  await userEvent.keyboard('{Enter}');
  await page.settle();
  expect([search.value, events, isOpen()]).toEqual(['Mallow', [['Mallow', 0]], false]);
  await userEvent.keyboard('{Backspace}{Backspace}');
  await page.settle();
  // Deleting letters doesn't bring the completion back, so the text stays "Mall".
  expect(textOf(field())).toBe('Mall');
  // Escape closes the suggestions, so Enter submits the text itself and the event has no key.
  await userEvent.keyboard('{Escape}{Enter}');
  await page.settle();
  expect([search.value, events[1]]).toEqual(['Mall', ['Mall', undefined]]);
});

it('shows suggestions only for the latest text, and none after a failed request', async () => {
  const provider = createProvider();
  const warn = vi.spyOn(Logger, 'warn').mockReturnValue();
  // Each request leaves its resolver here and waits, so the test decides in which order the
  // answers arrive and which of them fail.
  const answers: ((hasSucceeded: boolean) => void)[] = [];
  const suggestions = Object.assign(provider, {
    fetchFirst: (parameters: object) => {
      const iterator = ArrayDataProvider.prototype.fetchFirst.call(provider, parameters)[Symbol.asyncIterator]();
      const next = async () => {
        const hasSucceeded = await new Promise<boolean>((resolve) => answers.push(resolve));
        if (!hasSucceeded) throw new Error('offline');
        return iterator.next();
      };
      return { [Symbol.asyncIterator]: () => ({ next }) };
    },
  });
  await show(suggestions);
  await userEvent.click(field());
  await userEvent.keyboard('li');
  // The letter "l" causes the first request, and "li" the second.
  await vi.waitUntil(() => answers.length === 2);
  // Rows that change faster than they arrive must not delay the suggestions.
  provider.dispatchEvent(new DataProviderRefreshEvent());
  // The refresh came during the second request. Its rows are shown nevertheless, and a third
  // request follows for the changed ones.
  answers[1]?.(true);
  await vi.waitUntil(() => rows().length === 12);
  await vi.waitUntil(() => answers.length === 3);
  answers[2]?.(true);
  // The oldest request fails last. Nobody waits for its text any more, so it must neither empty
  // the list nor log a warning.
  answers[0]?.(false);
  await page.settle();
  expect([rows().length, warn.mock.calls]).toEqual([12, []]);
  await userEvent.keyboard('t');
  await vi.waitUntil(() => answers.length === 4);
  // This request belongs to the current text, so its failure empties the list and is logged once.
  answers[3]?.(false);
  await page.settle();
  await vi.waitUntil(() => rows().length === 0);
  expect(page.find('.kx-listbox-liveregion').textContent).toBe('No suggestions');
  // There is no list element without rows, so aria-controls has to refer to the dropdown that
  // contains the message.
  expect(document.getElementById(field().getAttribute('aria-controls') ?? '')?.textContent).toBe('No suggestions');
  expect(warn).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}');
});

it('keeps the focused suggestion when the list changes, and the typed text when the field leaves the page', async () => {
  const content = observableArray(['North', 'Northeast'].map((label, value) => ({ label, value })));
  const search = await show(new ArrayDataProvider<object>(content, { keyAttributes: 'value' }));
  await userEvent.click(field());
  await userEvent.keyboard('no');
  await page.settle();
  await userEvent.keyboard('{ArrowDown}');
  // The new first row moves "Northeast" from index 1 to 2. The focus has to follow the row, not
  // the index.
  content.value = [{ label: 'Norwich', value: 2 }, ...content.value];
  await page.settle();
  const focused = () => document.querySelector('[role=option][aria-selected=true]')?.textContent;
  expect([rows().length, focused()]).toEqual([3, 'Northeast']);
  await userEvent.keyboard('{Escape}');
  const { host } = page;
  search.remove();
  await page.settle();
  // The same element gets a new component, which has to find the typed text again. The value stays
  // undefined, because nothing was submitted.
  host.append(search);
  await page.settle();
  expect([textOf(field()), search.value]).toEqual(['no', undefined]);
});

it('the next letter replaces a completion whose row has moved', async () => {
  const content = observableArray([{ label: 'Northeast', value: 1 }]);
  await show(new ArrayDataProvider<object>(content, { keyAttributes: 'value' }));
  await userEvent.click(field());
  await userEvent.keyboard('no');
  await page.settle();
  // The completed row moves from index 0 to 1. The added "rtheast" has to stay selected all the
  // same, so that "w" replaces it and gives "now".
  content.value = [{ label: 'Norwich', value: 2 }, ...content.value];
  await page.settle();
  expect(textOf(field())).toBe('northeast');
  await userEvent.keyboard('w');
  expect(textOf(field())).toBe('now');
});

it('submits the pressed suggestion, even if another one takes its place before the release', async () => {
  const content = observableArray(['North', 'Northeast'].map((label, value) => ({ label, value })));
  const search = await show(new ArrayDataProvider<object>(content, { keyAttributes: 'value' }));
  await userEvent.click(field());
  await userEvent.keyboard('no');
  await page.settle();
  const change = () => {
    content.value = [{ label: 'Norwich', value: 2 }, ...content.value];
  };
  const north = page.find('.kx-listbox-drop-layer [role=option]');
  // The list changes 20 ms after the press, but the button is held for 200 ms, so another row is
  // in this place when it is released.
  north.addEventListener('pointerdown', () => setTimeout(change, 20));
  await userEvent.click(north, { delay: 200 });
  await page.settle();
  expect([search.value, events]).toEqual(['North', [['North', 0]]]);
});

it('works as a plain field if it has no suggestions', async () => {
  const search = await show(null);
  await userEvent.click(field());
  await userEvent.keyboard('north{Enter}');
  await page.settle();
  expect([search.value, events, isOpen()]).toEqual(['north', [['north', undefined]], false]);
});

describe('on a phone', () => {
  // The afterEach hook above restores the mock, so the tests outside this group keep the real
  // device mode.
  beforeEach(() => vi.spyOn(Config, 'getDeviceRenderMode').mockReturnValue('phone'));

  it('fills the screen, submits a tapped suggestion, and keeps its value when the user goes back', async () => {
    const search = await show();
    await userEvent.click(field());
    await page.settle();
    // The tap on the field has moved the focus to the second field, inside the full-screen layer.
    const filter = document.activeElement;
    expect(filter?.closest('.kx-listbox-fullscreen')?.getBoundingClientRect().height).toBe(innerHeight);
    await userEvent.keyboard('little');
    await page.settle();
    await vi.waitUntil(() => rows()[0]?.textContent === 'Little Mallow 1');
    const [first] = rows();
    if (first) await userEvent.click(first);
    await page.settle();
    expect([search.value, textOf(field()), isOpen()]).toEqual(['Little Mallow 1', 'Little Mallow 1', false]);
    await userEvent.click(field());
    await page.settle();
    await userEvent.keyboard('x');
    await userEvent.click(page.find('.kx-inputsearch-back-button'));
    await page.settle();
    // Going back discards the "x" and reports nothing; the single event comes from the tapped
    // suggestion.
    expect([search.value, textOf(field()), isOpen(), events.length]).toEqual([
      'Little Mallow 1',
      'Little Mallow 1',
      false,
      1,
    ]);
    expect(document.activeElement).toBe(field());
  });
});
