import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { ExpandedKeySet } from 'kxs/kxkeyset';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { describe, expect, it } from 'vitest';
import 'kxs/kxstreamlist';

type List = HTMLElementTagNameMap['kx-stream-list'];
interface Entry {
  readonly id: string;
  readonly children?: readonly Entry[];
}

const page = useTestPage();
const entries = (count: number, prefix = ''): Entry[] =>
  Array.from({ length: count }, (_none, index) => ({ id: `${prefix}${index}` }));
const provide = (rows: ConstructorParameters<typeof ArrayDataProvider>[0]) =>
  new ArrayDataProvider(rows, { keyAttributes: 'id' });
const template =
  '<template slot="itemTemplate" data-kx-as="item"><kx-bind-text value="[[item.data.id]]"></kx-bind-text></template>';

async function show(data: unknown, properties: Partial<List> = {}, height = 300): Promise<List> {
  const list = await page.show(`<kx-stream-list aria-label="Feed">${template}</kx-stream-list>`);
  list.style.height = `${height}px`;
  Object.assign(list, { data, ...properties });
  await page.settle();
  return list;
}

const rowsIn = (list: Element) => [...list.querySelectorAll('.kx-stream-list-item, .kx-stream-list-group')];
const textsIn = (list: Element) => rowsIn(list).map((row) => row.textContent);

describe('kx-stream-list', () => {
  it('loads on as the user scrolls', async () => {
    const list = await show(provide(entries(60)), { scrollPolicyOptions: { fetchSize: 7 } });
    const before = rowsIn(list).length;
    list.scrollTop = list.scrollHeight;
    await expect.poll(() => rowsIn(list).length).toBeGreaterThan(before);
    await expect
      .poll(() => {
        list.scrollTop = list.scrollHeight;
        return textsIn(list);
      })
      .toEqual(entries(60).map(({ id }) => id));
    expect(list.querySelector('.kx-stream-list-skeleton')).toBe(null);
  });

  it('shows groups', async () => {
    const rows = ['A', 'B', 'C'].map((id) => ({ id, children: entries(3, id) }));
    const list = await show(new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' }), {
      expanded: new ExpandedKeySet(['A']),
    });
    expect(textsIn(list)).toEqual(['A', 'A0', 'A1', 'A2', 'B', 'C']);
    page.find('.kx-stream-list-group', 1).click();
    await page.settle();
    expect(textsIn(list)).toEqual(['A', 'A0', 'A1', 'A2', 'B', 'B0', 'B1', 'B2', 'C']);
    page.find('.kx-stream-list-group', 0).click();
    await page.settle();
    expect(textsIn(list)).toEqual(['A', 'B', 'B0', 'B1', 'B2', 'C']);
  });

  it('follows changes', async () => {
    const rows = observableArray(entries(5));
    const list = await show(provide(rows));
    rows.unshift({ id: 'new' });
    rows.push({ id: 'last' });
    rows.splice(2, 1);
    await page.settle();
    expect(textsIn(list)).toEqual(['new', '0', '2', '3', '4', 'last']);
  });
});
