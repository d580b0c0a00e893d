import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxbinding';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxwaterfalllayout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

const view = `<kx-waterfall-layout aria-label="Notes" data="[[data]]" scroll-position="{{position}}">
  <template slot="itemTemplate" data-kx-as="card">
    <p><kx-bind-text value="[[card.data.id]]"></kx-bind-text></p>
    <input aria-label="Answer">
  </template>
</kx-waterfall-layout>`;

const notes = (count: number, start = 0) => Array.from({ length: count }, (_, index) => ({ id: start + index }));
const providerOf = (rows: ConstructorParameters<typeof ArrayDataProvider<{ id: number }>>[0]) =>
  new ArrayDataProvider(rows, { keyAttributes: 'id' });

async function show(data: unknown, properties: object = {}) {
  Object.assign(page.host.style, { display: 'grid', gridTemplateRows: '400px', width: '360px' });
  await page.bind(view, { data, position: { y: 0 }, ...properties });
  return page.find('kx-waterfall-layout');
}

const cards = () => [...document.querySelectorAll<HTMLElement>('.kx-waterfalllayout-item')];
const textsOf = (elements: readonly Element[]) => elements.map(({ textContent }) => textContent.trim());
const columnsOf = (elements: readonly HTMLElement[]) => new Set(elements.map(({ offsetLeft }) => offsetLeft)).size;

it('arranges cards in columns, and follows changes to their content and height', async () => {
  const rows = observableArray(notes(6));
  await show(providerOf(rows));
  const [first, second, third] = cards();
  expect([first?.offsetTop, second?.offsetTop, columnsOf(cards())]).toEqual([16, 16, 2]);
  first?.append(Object.assign(document.createElement('hr'), { className: 'tall' }));
  Object.assign(page.find('.tall').style, { height: '300px' });
  await expect.poll(() => third?.offsetLeft).toBe(second?.offsetLeft);
  rows.value = [{ id: 9 }, ...rows.value.slice(1)];
  await page.settle();
  expect(textsOf(cards())).toEqual(['9', '1', '2', '3', '4', '5']);
});

it('animates new cards only if they are appended', async () => {
  const rows = observableArray(notes(3));
  await show(providerOf(rows));
  const animate = vi.spyOn(Element.prototype, 'animate');
  rows.value = [{ id: 9 }, ...rows.value];
  await page.settle();
  expect([textsOf(cards()), animate.mock.contexts]).toEqual([['9', '0', '1', '2'], []]);
  rows.value = [...rows.value, { id: 10 }];
  await page.settle();
  expect(new Set(animate.mock.contexts)).toEqual(new Set([cards().at(-1)]));
  vi.restoreAllMocks();
});

it('keeps the focused field in place when new cards before it grow', async () => {
  const rows = observableArray(notes(30));
  await show(providerOf(rows));
  const field = cards()[6]?.querySelector('input');
  field?.focus();
  const placeOf = () => {
    const { left, top } = field?.getBoundingClientRect() ?? {};
    return [left, Math.round(top ?? 0)];
  };
  const before = placeOf();
  rows.value = [{ id: 100 }, ...rows.value];
  await page.settle();
  const [first, second, third] = cards();
  if (first) first.style.height = '250px';
  await expect.poll(() => third?.offsetLeft).toBe(second?.offsetLeft);
  expect(placeOf()).toEqual(before);
});

it('loads more cards as the user scrolls, and restores a position', async () => {
  const layout = await show(providerOf(notes(100)), { position: { key: 40 } });
  await expect.poll(() => layout.scrollPosition?.key).toBe(40);
  expect(cards().length).toBeLessThan(100);
  layout.scrollTop = 10_000;
  await expect.poll(() => cards().length).toBeGreaterThan(50);
});

it('changes the number of columns only if its width changes noticeably', async () => {
  await show(providerOf(notes(6)));
  const widths: unknown[] = [];
  for (const width of [370, 371, 600]) {
    page.host.style.width = `${width}px`;
    const expectedWidth = width === 370 ? 156 : width === 371 ? 161.5 : 178.667;
    await expect.poll(() => cards()[0]?.getBoundingClientRect().width).toBeCloseTo(expectedWidth, 1);
    widths.push(columnsOf(cards()));
  }
  expect(widths).toEqual([2, 2, 3]);
});

it('can be navigated and left by keyboard', async () => {
  await show(providerOf(notes(4)));
  const focused = () => document.activeElement?.closest('.kx-waterfalllayout-item')?.textContent.trim();
  const seen: unknown[] = [];
  await userEvent.tab();
  for (const keys of [
    '{ArrowRight}{ArrowRight}',
    '{ArrowLeft}',
    '{F2}',
    '{ArrowRight}{Escape}{ArrowRight}{ArrowRight}{ArrowRight}',
  ]) {
    await userEvent.keyboard(keys);
    seen.push([focused(), document.activeElement?.localName]);
  }
  expect(seen).toEqual([
    ['2', 'div'],
    ['1', 'div'],
    ['1', 'input'],
    ['3', 'div'],
  ]);
});

it('replaces its data, says that it is empty, and tries again after a failure', async () => {
  vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const layout = await show(providerOf(notes(3)));
  const failing = providerOf(notes(2, 50));
  const next = vi.fn().mockRejectedValueOnce(new Error('Offline'));
  vi.spyOn(failing, 'fetchFirst').mockReturnValueOnce({ [Symbol.asyncIterator]: () => ({ next }) });
  const seen: unknown[] = [];
  for (const data of [providerOf([]), failing]) {
    layout.data = data;
    await page.settle();
    expect(layout.querySelector('[role="grid"], [role="row"]')).toBeNull();
    seen.push([cards().length, layout.querySelector('.kx-waterfalllayout-message')?.textContent]);
  }
  await userEvent.click(page.find('.kx-waterfalllayout-message button'));
  await page.settle();
  expect([seen, textsOf(cards())]).toEqual([
    [
      [0, 'Nothing to show'],
      [0, 'Couldn’t load all data.Try again'],
    ],
    ['50', '51'],
  ]);
  vi.restoreAllMocks();
});

it('keeps the focus if it is updated while the cards of earlier data fade out', async () => {
  const layout = await show(providerOf(notes(30)));
  const [first, second] = cards();
  Object.assign(layout, { data: providerOf(notes(5)) });
  await vi.waitFor(() => expect(first?.getAnimations()).not.toEqual([]));
  second?.click();
  Object.assign(layout, { scrollPosition: { y: 20 } });
  await expect.poll(() => cards().length).toBe(5);
  expect(layout.contains(document.activeElement)).toBe(true);
});
