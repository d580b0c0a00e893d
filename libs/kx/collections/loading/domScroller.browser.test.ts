/*
 * Checks when DomScroller asks for more rows, using real scrolling. The 200px scroller holds a
 * list without row elements, only a height of 20px per row. `load` takes the first 20 rows from an
 * iterator and passes that iterator on, and the success callback makes the list higher, so a
 * loaded block changes the scroll range on which the next decision depends.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import DomScroller from 'kxs/kxdomscroller';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

const rowHeight = 20;

describe('DomScroller', () => {
  const rows = observableArray(Array.from({ length: 60 }, (_, id) => ({ id })));
  const provider = new ArrayDataProvider<{ id: number }>(rows, { keyAttributes: 'id' });
  let scroller: HTMLElement;
  let list: HTMLElement;
  let loader: DomScroller<unknown, { id: number }>;

  beforeEach(() => {
    scroller = document.createElement('div');
    Object.assign(scroller.style, { height: '200px', overflowY: 'scroll' });
    list = document.createElement('div');
    scroller.append(list);
    document.body.append(scroller);
  });

  afterEach(() => {
    loader.destroy();
    scroller.remove();
    vi.restoreAllMocks();
  });

  const show = (count: number) => {
    list.style.height = `${Number.parseFloat(list.style.height || '0') + count * rowHeight}px`;
  };

  async function load(options: Partial<ConstructorParameters<typeof DomScroller<unknown, { id: number }>>[2]> = {}) {
    const asyncIterator = provider.fetchFirst({ size: 20 })[Symbol.asyncIterator]();
    const { value } = await asyncIterator.next();
    show(value.data.length);
    const success = vi.fn(({ value: block }) => show(block?.data.length ?? 0));
    const beforeFetch = vi.fn(() => true);
    loader = new DomScroller(scroller, provider, {
      asyncIterator,
      initialRowCount: 20,
      success,
      beforeFetch,
      ...options,
    });
    return { success, beforeFetch };
  }

  // Each call needs a new position, because setting the current one fires no scroll event and the
  // promise would never resolve. The timeout lets a fetch settle before the mocks are checked.
  async function scrollTo(position: number): Promise<void> {
    const scrolled = new Promise((resolve) => scroller.addEventListener('scroll', resolve, { once: true }));
    scroller.scrollTop = position;
    await scrolled;
    await new Promise((resolve) => setTimeout(resolve));
  }

  it('fetches the next rows when the user is halfway to the end', async () => {
    const { success, beforeFetch } = await load();
    // The scroll range is 400 - 200 = 200, so at 10 the distance becomes (200 - 10) / 2 = 95. 90
    // is too little, 110 is enough.
    await scrollTo(10);
    await scrollTo(90);
    expect(success).not.toHaveBeenCalled();
    scroller.dispatchEvent(new WheelEvent('wheel'));
    await scrollTo(110);
    expect(success.mock.calls).toMatchObject([[{ done: false, isMouseWheel: true }]]);
    expect(beforeFetch.mock.calls).toEqual([[110, false]]);
    // The range is now 600 and the distance (600 - 120) / 2 = 240, counted from the request at
    // 110. So 120 is too early, but 600 loads the last rows.
    await scrollTo(120);
    await scrollTo(600);
    expect([success.mock.calls.length, scroller.scrollHeight]).toEqual([2, 60 * rowHeight]);
    await scrollTo(1000);
    expect(success).toHaveBeenCalledTimes(2);
  });

  it('fetches at the end if an earlier fetch was refused', async () => {
    const { success, beforeFetch } = await load();
    beforeFetch.mockReturnValueOnce(false);
    await scrollTo(150);
    // The refusal at 150 has disarmed the trigger, and 10px are still left here. Only the end
    // itself, at 200, asks again.
    await scrollTo(190);
    expect([beforeFetch.mock.calls.length, success.mock.calls.length]).toEqual([1, 0]);
    await scrollTo(200);
    expect(success).toHaveBeenCalledOnce();
  });

  it('reports that the user is waiting or that loading failed, and tries again later', async () => {
    const [request, error] = [vi.fn(), vi.fn()];
    let fail = () => {};
    const next = vi.fn(() => new Promise<never>((_, reject) => (fail = () => reject(new Error('Offline')))));
    await load({ asyncIterator: { next }, request, error });
    await scrollTo(150);
    await scrollTo(200);
    expect(request).toHaveBeenCalledOnce();
    fail();
    await vi.waitFor(() => expect(error.mock.calls).toEqual([[new Error('Offline')]]));
    // The scroller is already at 200, so it has to leave the end before it can reach it again.
    await scrollTo(190);
    await scrollTo(200);
    expect(next).toHaveBeenCalledTimes(2);
  });

  it('ignores other elements in the scroller if it has a content element', async () => {
    const footer = document.createElement('footer');
    footer.style.height = '1000px';
    scroller.append(footer);
    const { success } = await load({ contentElement: list });
    // 400 - 200 - 100 = 100px of the list remain below the viewport, more than a quarter of its
    // height (50). At 160, only 40 remain.
    await scrollTo(100);
    expect(success).not.toHaveBeenCalled();
    await scrollTo(160);
    expect(success).toHaveBeenCalledOnce();
  });

  it('fetches until the viewport is full, and warns if that never happens', async () => {
    const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
    const { success } = await load();
    expect(await loader.checkViewport()).toBeUndefined();
    expect((await loader.checkViewport(true))?.value?.data).toHaveLength(20);
    const endless = { next: async () => ({ value: { fetchParameters: {}, data: [], metadata: [] }, done: false }) };
    loader.setAsyncIterator(endless);
    list.style.height = '10px';
    // The forced check was the first unfilled one, so the ninth round reaches the threshold of 10.
    // Later rounds don't warn again.
    for (let count = 0; count < 20; count++) await loader.checkViewport();
    expect([warn.mock.calls.length, success.mock.calls.length]).toEqual([1, 0]);
    scroller.style.height = '0';
    expect(await loader.checkViewport()).toBeUndefined();
  });

  it('removes its listeners when destroyed', async () => {
    const { success } = await load();
    loader.destroy();
    await scrollTo(200);
    expect([success.mock.calls.length, rows.isFollowed]).toEqual([0, false]);
  });
});
