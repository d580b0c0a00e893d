import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxbutton';
import 'kxs/kxinputtext';
import 'kxs/kxlistview';
import { observable } from 'kxs/kxobservable';
import 'kxs/kxstreamlist';
import 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtreeview';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

const controls = [
  { field: 'input', button: 'button' },
  // Draws its content later, and so gets the focus back later.
  { field: 'kx-input-text', button: 'kx-button' },
];

it.each(
  ['kx-list-view', 'kx-tree-view', 'kx-stream-list', 'kx-table'].flatMap((tag) =>
    controls.map((each) => ({ tag, ...each })),
  ),
)('a $tag keeps the text in a $field while the focus is on the $button of its row', async ({ tag, field, button }) => {
  const isTable = tag === 'kx-table';
  // The row of the tree is a group.
  const deals = observable([{ id: 1, amount: 10, note: 'old', children: [{ id: 2 }] }]);
  const options = { keyAttributes: 'id' };
  const provider =
    tag === 'kx-tree-view'
      ? new ArrayTreeDataProvider<object>(deals, options)
      : new ArrayDataProvider<object>(deals, options);
  const data = isTable ? 'item.row' : 'item.data';
  await page.show(`
    <${tag}><template slot="${isTable ? 'cell' : 'itemTemplate'}" data-kx-as="item"><p>
      <${field} :title="[[${data}.amount]]" :value="[[${data}.note]]"></${field}><${button}>Save</${button}>
    </p></template></${tag}><button id="outside">Close</button>`);
  const list = page.find(tag);
  Object.assign(list.style, { display: 'block', height: '300px', width: '300px' });
  Object.assign(list, { data: provider, columns: [{ field: 'note', template: 'cell' }] });
  await page.settle();
  const change = async (values: object) => {
    deals.value = deals.value.map((deal) => ({ ...deal, ...values }));
    await page.settle();
  };
  const getRow = () => {
    const { title } = page.find(`${tag} ${field}`);
    return [title, list.querySelector('input')?.value, document.activeElement?.textContent?.trim()];
  };
  const type = async (text: string) => {
    await userEvent.fill(page.find(`${tag} input`), text);
    await userEvent.click(page.find(`${tag} input`));
    await userEvent.keyboard('{Tab}');
  };
  const reported = vi.fn();
  await type('typed');
  list.addEventListener('valueChanged', reported);
  for (const amount of [20, 30]) {
    await change({ amount });
    expect(getRow()).toEqual([`${amount}`, 'typed', 'Save']);
  }
  expect(reported).not.toHaveBeenCalled();
  // The server has the text, or another one.
  await change({ note: 'saved' });
  expect(getRow()).toEqual(['30', 'saved', 'Save']);
  // The rows of stream lists are never drawn again as a whole.
  if (tag === 'kx-stream-list') return;
  await type('not saved');
  await change({ amount: 40 });
  expect(getRow()).toEqual(['40', 'not saved', 'Save']);
  page.find('#outside').focus();
  await expect.poll(getRow).toEqual(['40', 'saved', 'Close']);
});
