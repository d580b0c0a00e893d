/*
 * Measures a field for selecting many values: opening its list, filtering it by a letter and
 * scrolling it. The first two build a new field for each run with showField, open its list with
 * open and remove it with close, and are compared with drawing 16 plain rows. Scrolling compares
 * the field's list with a list on TanStack Virtual that draws the same plain rows. These two lists
 * are created once, stay in the document and are scrolled by the same function.
 */
import { elementScroll, observeElementOffset, observeElementRect, Virtualizer } from '@tanstack/virtual-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Context } from 'kxs/kxcontext';
import { measure } from './harness.ts';
import 'app/kestrix-composites/kx-vkm/input-select-many/index.ts';
import 'app/theme/index.css';

const untilReady = () => Context.getPageContext().getBusyContext().whenReady(60_000);
/** Resolves when everything has been drawn, except for changes that wait for a timer. */
const whenDrawn = () =>
  new Promise<void>((resolve) => {
    // A message arrives in a task of its own, after the current task and its microtasks. Unlike
    // nested timers, it has no minimum delay, and it doesn't wait for a frame.
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => resolve();
    port2.postMessage(undefined);
  });

const textOf = (index: number) => `District ${index}`;
const createProvider = (count: number) => {
  const rows = Array.from({ length: count }, (_each, index) => ({ label: textOf(index), value: index }));
  return new ArrayDataProvider(rows, { keyAttributes: 'value', textFilterAttributes: ['label'] });
};

async function showField(count: number) {
  const host = document.createElement('main');
  host.dataset.kxBindingProvider = 'none';
  const field = document.createElement('kx-c-select-multiple');
  Object.assign(field, { itemText: 'label', labelHint: 'Districts', data: createProvider(count) });
  host.append(field);
  document.body.append(host);
  await untilReady();
  const input = field.querySelector('input');
  if (!input) throw new Error('The field has no input.');
  return { host, input };
}

type ShownField = Awaited<ReturnType<typeof showField>>;

async function open({ input }: ShownField): Promise<HTMLElement> {
  input.click();
  for (;;) {
    await whenDrawn();
    // Takes the first listbox of the whole document, so the list of an earlier field must be gone
    // before another field is opened. That is why close waits after Escape and again after
    // removing the host.
    const list = document.querySelector<HTMLElement>('[role=listbox]');
    if (list?.querySelector('[role=option]')) return list;
  }
}

const close = async ({ host, input }: ShownField) => {
  input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  await whenDrawn();
  host.remove();
  await untilReady();
};

/** Draws the same rows as plain markup. */
function drawPlainElements(host: HTMLElement, start: number, end: number): number {
  const rows = Array.from({ length: end - start }, (_each, position) => {
    const row = document.createElement('div');
    row.className = 'kx-list-row';
    row.innerHTML =
      '<div class="kx-row-selector"><div class="kx-row-selector-box"><div class="kx-row-selector-mark"></div></div></div>';
    const text = document.createElement('div');
    text.className = 'kx-list-row-content';
    text.textContent = textOf(start + position);
    row.append(text);
    return row;
  });
  // Replaces the rows of an earlier call, so that repeated calls don't pile up.
  host.replaceChildren(...rows);
  // Reading the height forces the layout, which makes it part of the measured time.
  return host.offsetHeight;
}

/**
 * Duration of two frames in milliseconds, divided by four, because phones are about four times as slow as this machine.
 */
const twoFrames = 8;

measure({
  name: 'pack/open a field for many values over 5,000 codes',
  limit: twoFrames,
  prepare: () => showField(5000),
  work: async (shown) => (await open(shown)).offsetHeight,
  baseline: ({ host }) => drawPlainElements(host, 0, 16),
  cleanUp: close,
});

measure({
  name: 'pack/type a letter in a field for many values over 5,000 codes',
  limit: twoFrames,
  async prepare() {
    const field = await showField(5000);
    await open(field);
    return field;
  },
  async work({ input }) {
    // Assigning a value fires no event, so the input event has to be dispatched by hand.
    input.value = '7';
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
    // After filtering, districts 7 and 17 are next to each other.
    while (document.querySelectorAll('[role=option]')[1]?.textContent !== textOf(17)) await whenDrawn();
    return document.body.offsetHeight;
  },
  baseline: ({ host }) => drawPlainElements(host, 0, 16),
  cleanUp: close,
});

const rowCount = 10_000;
const rowHeight = 48;

/** Scrolls a list by a few rows at a time, and waits until they have been drawn. */
async function scroll(list: HTMLElement): Promise<number> {
  let height = 0;
  for (let step = 0; step < 200; step += 1) {
    // Each step moves by five rows, or 240 pixels. Step 0 returns a shared list to its top, and
    // step 199 ends at 47,760 pixels, which is row 995.
    list.scrollTop = step * 5 * rowHeight;
    // The browser fires its own scroll event only with the next frame, and whenDrawn doesn't wait
    // for one.
    list.dispatchEvent(new Event('scroll'));
    await whenDrawn();
    height += list.offsetHeight;
  }
  return height;
}

/** Loads all rows in advance, because the baseline's list has them from the start. */
async function showLongList(): Promise<HTMLElement> {
  const list = await open(await showField(rowCount));
  // Jumps to the end until the list is at least 480,000 pixels high. This relies on rows that are
  // 48 pixels high on average, because lower ones would never reach that height.
  while (list.scrollHeight < rowCount * rowHeight) {
    list.scrollTop = list.scrollHeight;
    list.dispatchEvent(new Event('scroll'));
    await whenDrawn();
  }
  return list;
}

async function showVirtualList(): Promise<HTMLElement> {
  const list = document.createElement('div');
  const rows = document.createElement('div');
  Object.assign(list.style, { position: 'relative', height: '320px', overflow: 'auto' });
  Object.assign(rows.style, { position: 'absolute', insetInline: '0' });
  const space = document.createElement('div');
  // Gives the list its full scroll height of 480,000 pixels, although only a few rows exist at a
  // time. The rows are positioned absolutely and therefore add nothing to it in the flow.
  space.style.height = `${rowCount * rowHeight}px`;
  list.append(space, rows);
  document.body.append(list);
  const virtualizer = new Virtualizer<HTMLElement, HTMLElement>({
    count: rowCount,
    overscan: 8,
    getScrollElement: () => list,
    estimateSize: () => rowHeight,
    scrollToFn: elementScroll,
    observeElementRect,
    observeElementOffset,
    // Calls draw through a function, because that constant is only initialized after the
    // virtualizer.
    onChange: () => draw(),
  });
  const draw = () => {
    const items = virtualizer.getVirtualItems();
    rows.style.top = `${items[0]?.start ?? 0}px`;
    // The end is exclusive, hence the added one: items 2 to 24 draw 23 rows. Without items, the
    // range is 0 to 0 and no row is drawn.
    drawPlainElements(rows, items[0]?.index ?? 0, (items.at(-1)?.index ?? -1) + 1);
  };
  // A framework adapter would normally make these two calls. The second one attaches the observers
  // to the scroll element, so it must come after the list has its size and place in the document.
  virtualizer._didMount();
  virtualizer._willUpdate();
  draw();
  await whenDrawn();
  return list;
}

/** Lists that all runs share, because creating one takes long. */
const lists = new Map<string, Promise<HTMLElement>>();

measure({
  name: 'pack/scroll a list of 10,000 rows',
  goal: 1,
  prepare(side) {
    // Stores the promise, so each side builds its list once. Neither list is removed afterwards.
    const list = lists.get(side) ?? (side === 'work' ? showLongList() : showVirtualList());
    lists.set(side, list);
    return list;
  },
  work: scroll,
  baseline: scroll,
});
