/*
 * Scrolls a real element of 600px, which fits six rows, and checks which ranges the scroller asks
 * to show. `watch` plays the part of the collection: it records each result as text, then draws it
 * by resizing the content and reporting its pixel range. `begin` has to finish before a test
 * scrolls, because it loads the first block and creates the scroller.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { observableArray } from 'kxs/kxobservable';
import { type RenderedData, VirtualizationStrategy, VirtualizeDomScroller } from 'kxs/kxvcollection';
import { afterEach, beforeEach, expect, it } from 'vitest';

const rowHeight = 100;
let scroller: HTMLElement;
let content: HTMLElement;
let subject: VirtualizeDomScroller | undefined;

beforeEach(() => {
  scroller = document.createElement('div');
  content = document.createElement('div');
  Object.assign(scroller.style, { height: '600px', overflow: 'auto' });
  scroller.append(content);
  document.body.append(scroller);
});

afterEach(() => {
  subject?.destroy();
  scroller.remove();
});

/** Shows rows of equal height, as an element would, and records which ones, such as "0-20". */
function watch(count: number, options: ConstructorParameters<typeof VirtualizeDomScroller>[4] & { size: number }) {
  const rows = observableArray(Array.from({ length: count }, (_none, id) => ({ id })));
  const provider = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  // Blocks have `size` rows. The scroller itself only knows `fetchSize`, which it compares with
  // the number of rows left before the maximum.
  const iterator = provider.fetchFirst({ size: options.size })[Symbol.asyncIterator]();
  const events: string[] = [];
  const callback = {
    beforeFetchNext: () => true,
    beforeFetchByOffset: () => {},
    fetchSuccess: (shown?: RenderedData) => {
      const { startIndex = 0, value, done, maxCountLimit } = shown ?? {};
      const length = value?.data.length ?? 0;
      const state = done ? ' done' : maxCountLimit ? ' full' : '';
      events.push(shown ? `${startIndex}-${startIndex + length}${state}` : 'nothing more');
      if (shown) draw(startIndex, startIndex + length);
    },
    fetchError: (reason: unknown) => events.push(`${reason}`),
    // Includes rows that are partly visible: 250 to 850 gives 2 to 9.
    getIndexForRange: (top: number, bottom: number) => ({
      startIndex: Math.floor(top / rowHeight),
      endIndex: Math.ceil(bottom / rowHeight),
    }),
    getIndexForPosition: (position: number) => Math.floor(position / rowHeight),
  };
  const draw = (start: number, end: number) => {
    // The height comes first, because the call below compares the scroll position with the new
    // range. Rows before `start` keep their space.
    content.style.height = `${end * rowHeight}px`;
    subject?.setViewportRange(start * rowHeight, end * rowHeight);
  };
  const begin = async () => {
    const { value } = await iterator.next();
    const keys = value.metadata.map(({ key }) => key);
    subject = new VirtualizeDomScroller(scroller, provider, iterator, callback, { ...options, keys });
    draw(0, keys.length);
    return subject;
  };
  return { events, rows, begin };
}

async function scrollTo(top: number): Promise<void> {
  scroller.scrollTop = top;
  // The browser sends the event later, so listening after the assignment is early enough. The
  // position must really change, or this waits forever.
  await new Promise((resolve) => scroller.addEventListener('scroll', resolve, { once: true }));
}

it('fetches when the user is halfway to the end, and shows all rows from the first one', async () => {
  const { events, begin } = watch(24, { size: 10 });
  await begin();
  // The content is 1000px high, so 400px can be scrolled. From 100, half of the remaining 300 is
  // 150: 240 is too early, and 260 is past the trigger at 250.
  await scrollTo(100);
  await scrollTo(240);
  expect(events).toEqual([]);
  await scrollTo(260);
  await expect.poll(() => events).toEqual(['0-20']);
  await scrollTo(scroller.scrollHeight);
  await expect.poll(() => events).toEqual(['0-20', '0-24 done']);
});

it('stops at the maximum number of rows', async () => {
  const { events, begin } = watch(60, { size: 10, fetchSize: 10, maxCount: 15 });
  await begin();
  // This is the end of the first ten rows. Only five more are allowed, so half of the next block
  // is left out.
  await scrollTo(400);
  await expect.poll(() => events).toEqual(['0-15 full']);
});

it('fetches until the rows fill the viewport', async () => {
  const { events, begin } = watch(30, { size: 5 });
  const domScroller = await begin();
  expect(domScroller.checkViewport()).toBe(false);
  await expect.poll(() => events).toEqual(['0-10']);
  expect(domScroller.checkViewport()).toBe(true);
});

it('can show only the rows around the viewport', async () => {
  const { events, begin } = watch(100, { size: 40, strategy: VirtualizationStrategy.VIEWPORT_ONLY });
  await begin();
  // The first visible row is 34, and the second block ends at 80.
  await scrollTo(3400);
  await expect.poll(() => events.at(-1)).toBe('34-80');
  // One viewport is added on either side, so 600 to 2400 is needed, which is rows 6 to 24.
  await scrollTo(1200);
  await expect.poll(() => events.at(-1)).toBe('6-24');
});
