/*
 * Tests a conveyor belt, a row or column of items that scrolls by arrows, wheel, keys, focus or
 * its `scrollPosition`. Most tests share one setup with round numbers: ten items of 100 px make
 * 1000 px of content in a belt of 300 px, and each visible arrow covers 40 px. Results are read
 * from the real layout, as the digits of the items that can be seen in full or as a position in
 * pixels. Scrolling and observers take time, so the tests settle or poll before they look.
 */
import axe from 'axe-core';
import { createWidget } from 'kxs/kxcomponentcore';
import { ConveyorBelt } from 'kxs/kxconveyorbelt';
import { Logger } from 'kxs/kxlogger';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const { settle } = page;

type Belt = HTMLElementTagNameMap['kx-conveyor-belt'];

// The reading direction belongs to the whole document, so it would leak into the next test.
afterEach(() => {
  document.documentElement.removeAttribute('dir');
  vi.restoreAllMocks();
});

/**
 * The border is removed and the size is fixed so that item n begins exactly at n times 100 px.
 */
function makeItem(index: number): HTMLElement {
  const item = document.createElement('button');
  item.id = `item${index}`;
  item.textContent = String(index);
  Object.assign(item.style, { width: '100px', height: '100px', border: '0' });
  return item;
}

/** Shows ten items of 100 px in a belt of 300 px, with arrows of 40 px. */
async function show(properties: Partial<Belt> = {}): Promise<Belt> {
  page.host.style.setProperty('--target', '40px');
  const belt = document.createElement('kx-conveyor-belt');
  // Arrows are hidden unless a test asks for them, because `properties` is applied last.
  Object.assign(belt, { arrowVisibility: 'hidden', ...properties });
  Object.assign(
    belt.style,
    properties.orientation === 'vertical' ? { width: '100px', height: '300px' } : { width: '300px' },
  );
  belt.append(...Array.from({ length: 10 }, (_, index) => makeItem(index)));
  page.host.append(belt);
  await settle();
  return belt;
}

/** Returns the items that are completely visible and not covered by an arrow. */
function getVisibleItems(belt: Belt): string {
  // All rectangles are relative to the viewport, so items, arrows and belt can be compared
  // directly.
  const box = belt.getBoundingClientRect();
  const arrows = [...belt.querySelectorAll('.kx-conveyorbelt-overflow-indicator')].map((each) =>
    each.getBoundingClientRect(),
  );
  const isSeen = (item: Element) => {
    const { left, right, top, bottom } = item.getBoundingClientRect();
    // An item counts as covered if an arrow overlaps it by more than 1 px on both axes. The
    // tolerance absorbs rounded positions.
    const isCovered = arrows.some(
      (arrow) => arrow.right > left + 1 && arrow.left < right - 1 && arrow.bottom > top + 1 && arrow.top < bottom - 1,
    );
    const isInside = left >= box.left - 1 && right <= box.right + 1 && top >= box.top - 1 && bottom <= box.bottom + 1;
    return isInside && !isCovered;
  };
  return [...belt.querySelectorAll('button')]
    .filter(isSeen)
    .map(({ textContent }) => textContent)
    .join('');
}

const findArrow = (belt: Belt, end: string) => {
  const found = belt.getNodeBySubId({ subId: `kx-conveyorbelt-${end}-overflow-indicator` });
  if (!(found instanceof HTMLElement)) throw new Error(`There is no arrow at the ${end}`);
  return found;
};

describe('arrows', () => {
  it.each(['horizontal', 'vertical'] as const)(
    'scroll to the very end of a %s belt with gaps between its items',
    async (orientation) => {
      const belt = await show({ arrowVisibility: 'visible', orientation });
      const [margin, end] = orientation === 'vertical' ? ['5px 0', 'bottom'] : ['0 5px', 'end'];
      // The margins make the content longer than the items themselves, so the last click must also
      // scroll past the final gap.
      for (const item of belt.querySelectorAll<HTMLElement>('[id^=item]')) item.style.margin = margin;
      const forward = findArrow(belt, end);
      // The limit ends the loop if the arrow never disappears, so that the test fails instead of
      // hanging.
      for (let clicks = 0; clicks < 9 && !forward.hidden; clicks++) {
        await userEvent.click(forward);
        await settle();
      }
      // Each item shows a single digit, so the last character names the last visible item.
      expect([forward.hidden, getVisibleItems(belt).at(-1)]).toEqual([true, '9']);
    },
  );

  it.each([
    ['ltr', 'horizontal', 'start', 'end'],
    ['rtl', 'horizontal', 'start', 'end'],
    ['ltr', 'vertical', 'top', 'bottom'],
  ] as const)("scroll to items that aren't visible yet (%s, %s)", async (dir, orientation, first, last) => {
    document.documentElement.dir = dir;
    const belt = await show({ arrowVisibility: 'visible', orientation });
    const [back, forward] = [findArrow(belt, first), findArrow(belt, last)];
    // Item 2 takes 200 to 300 px, but the forward arrow covers 260 to 300, so at first 0 and 1 are
    // the items seen in full.
    const seen = [[getVisibleItems(belt), back.hidden, forward.hidden]];
    for (const arrow of [forward, forward, back, back]) {
      await userEvent.click(arrow);
      await settle();
      seen.push([getVisibleItems(belt), back.hidden, forward.hidden]);
    }
    // In the middle both arrows are shown and leave 220 px between them, enough for two whole
    // items. At the start the back arrow is hidden.
    expect(seen).toEqual([
      ['01', true, false],
      ['23', false, false],
      ['45', false, false],
      ['23', false, false],
      ['01', true, false],
    ]);
    // A node inside the arrow must lead to the same sub-ID as the arrow itself.
    expect(belt.getSubIdByNode(forward.firstElementChild ?? forward)).toEqual({
      subId: `kx-conveyorbelt-${last}-overflow-indicator`,
    });
    const { violations } = await axe.run(page.host, { runOnly: ['wcag2a', 'wcag2aa'] });
    expect(violations.map(({ id }) => id)).toEqual([]);
  });

  it('are hidden if all items fit', async () => {
    const belt = await show({ arrowVisibility: 'visible' });
    belt.style.width = '1000px';
    await expect.poll(() => findArrow(belt, 'end').hidden).toBe(true);
  });
});

describe('the scroll position', () => {
  // An arrow covers the first 40 px, so the belt can't stop there.
  it.each([
    ['hidden', 250, 250, 700],
    ['visible', 250, 250, 740],
    ['visible', 30, 0, 740],
  ] as const)(
    'with %s arrows, setting it to %i px results in %i px, and its maximum is %i px',
    async (arrowVisibility, requested, expected, maximum) => {
      const belt = await show({ arrowVisibility, scrollPosition: requested });
      expect(belt.scrollPosition).toBe(expected);
      // Far beyond the end, so the belt must limit it. Without arrows the maximum is 1000 - 300 =
      // 700. With them, the back arrow covers 40 px at the end, which leaves 260 px for items and
      // gives 1000 - 260 = 740.
      belt.scrollPosition = 5000;
      expect(belt.scrollPosition).toBe(maximum);
    },
  );

  it('is restored whenever the belt becomes visible', async () => {
    page.host.hidden = true;
    const belt = await show();
    // Set while the belt has no layout and can't scroll, so the position has to be remembered
    // until it is shown.
    belt.scrollPosition = 250;
    const getItemOffset = () => page.find('#item0').getBoundingClientRect().left - belt.getBoundingClientRect().left;
    for (const isHidden of [false, true, false]) {
      page.host.hidden = isHidden;
      // Hidden elements have rectangles of zeros, so the offset is 0. Once shown, item 0 lies 250
      // px before the edge of the belt.
      await expect.poll(getItemOffset).toBe(isHidden ? 0 : -250);
      expect(belt.scrollPosition).toBe(250);
    }
  });

  it('changes to show a child, unless the child is already visible', async () => {
    const belt = await show({ arrowVisibility: 'visible' });
    const positions = [1, 6, 7, 6, 9, 0].map((index) => {
      belt.scrollElementIntoView(page.find(`#item${index}`));
      return belt.scrollPosition;
    });
    // Item 1 is in view from the start. At position 600 the space between the arrows reaches to
    // 820, so item 7 needs no scrolling, nor does item 6 after it. Item 9 needs the maximum of
    // 740.
    expect(positions).toEqual([0, 600, 600, 600, 740, 0]);
  });

  it('follows the mouse wheel, except at the ends of the belt', async () => {
    const belt = await show();
    const turnWheel = (deltaY: number) => {
      const init = { deltaY, bubbles: true, cancelable: true };
      // `dispatchEvent` returns false if the belt has cancelled the event. At an end it must
      // return true, so that the page can scroll instead.
      return page.find('#item5').dispatchEvent(new WheelEvent('wheel', init));
    };
    expect([turnWheel(-50), turnWheel(50), belt.scrollPosition]).toEqual([true, false, 50]);
    belt.scrollPosition = 700;
    expect([turnWheel(50), turnWheel(-50), belt.scrollPosition]).toEqual([true, false, 650]);
  });
});

it.each([
  ['ltr', ['ArrowRight'], '345'],
  ['rtl', ['ArrowLeft'], '345'],
  ['ltr', ['ArrowRight', 'ArrowLeft'], '012'],
  ['ltr', ['ArrowDown'], '012'],
])('in a focusable belt (%s), the keys %s scroll to the items %s', async (dir, keys, expected) => {
  document.documentElement.dir = dir;
  const belt = await show();
  const press = async () => {
    for (const key of keys) {
      const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
      page.find('#item0').dispatchEvent(event);
      await settle();
    }
    return getVisibleItems(belt);
  };
  // The belt can't have the focus yet, so the keys must not scroll it.
  expect(await press()).toBe('012');
  belt.tabIndex = 0;
  // One key press moves by a full view of three items. ArrowDown has no effect because the belt is
  // horizontal.
  expect(await press()).toBe(expected);
});

it.each(['ltr', 'rtl'])('each item becomes visible when it gets the focus by keyboard (%s)', async (dir) => {
  document.documentElement.dir = dir;
  const belt = await show({ arrowVisibility: 'visible' });
  // The loop starts at the second item, so the first one gets the focus here.
  belt.querySelector('button')?.focus();
  for (const item of [...belt.querySelectorAll('button')].slice(1)) {
    await userEvent.tab();
    expect(document.activeElement).toBe(item);
    await expect.poll(() => getVisibleItems(belt)).toContain(item.textContent);
  }
});

it('destroying a belt restores the original element', () => {
  // Replaced so that the expected warning can be checked without being logged.
  vi.spyOn(Logger, 'warn').mockReturnValue();
  const row = document.createElement('div');
  // The text between the items shows whether bare text nodes also return to their place.
  row.append(makeItem(0), 'between', makeItem(1));
  page.host.append(row);
  const before = row.outerHTML;
  const belt = createWidget(ConveyorBelt, row, { arrowVisibility: 'visible', disabled: true });
  expect(Logger.warn).toHaveBeenCalledWith("Kestrix ConveyorBelt: 'disabled' property not supported");
  belt.destroy();
  // Removing the last class from an element can leave an empty attribute behind, which is ignored
  // here.
  expect(row.outerHTML.replaceAll(' class=""', '')).toBe(before);
});
