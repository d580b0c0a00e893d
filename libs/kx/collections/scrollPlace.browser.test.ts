import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxlistview';
import 'kxs/kxstreamlist';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxwaterfalllayout';
import { expect, it, vi } from 'vitest';

const page = useTestPage();

const actions = {
  'is moved within the page': async (list: HTMLElement) => {
    const box = document.createElement('div');
    page.host.append(box);
    box.append(list);
  },
  'was hidden for a while': async (list: HTMLElement) => {
    list.style.display = 'none';
    await new Promise((resolve) => setTimeout(resolve, 250));
    list.style.display = 'block';
  },
};

it.each(
  ['kx-list-view', 'kx-stream-list', 'kx-waterfall-layout'].flatMap((tag) =>
    Object.entries(actions).map(([name, act]) => ({ tag, name, act })),
  ),
)('a $tag keeps its scroll position when it $name', async ({ tag, act }) => {
  const rows = Array.from({ length: 400 }, (_none, id) => ({ id }));
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const fetched = vi.spyOn(data, 'fetchByOffset');
  await page.show(
    `<${tag}><template slot="itemTemplate" data-kx-as="item"><p><kx-bind-text value="[[item.data.id]]"></kx-bind-text></p></template></${tag}>`,
  );
  const list = page.find(tag);
  Object.assign(list.style, { display: 'block', height: '300px', width: '300px', overflow: 'auto' });
  Object.assign(list, { data, scrollPolicyOptions: { fetchSize: 60 } });
  await page.settle();
  list.scrollTop = 500;
  await expect.poll(() => Reflect.get(list, 'scrollPosition')?.y).toBe(500);
  await page.settle();
  const count = list.querySelectorAll('p').length;
  fetched.mockClear();
  await act(list);
  await page.settle();
  await expect.poll(() => list.scrollTop).toBe(500);
  expect([Reflect.get(list, 'scrollPosition').y, list.querySelectorAll('p').length]).toEqual([500, count]);
});
