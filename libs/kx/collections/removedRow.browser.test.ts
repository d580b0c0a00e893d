import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxdatagrid';
import 'kxs/kxlistview';
import 'kxs/kxmenu';
import 'kxs/kxmenubutton';
import { observableArray } from 'kxs/kxobservable';
import 'kxs/kxstreamlist';
import 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxwaterfalllayout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

const menuButton = '<kx-menu-button>Menu<kx-menu slot="menu"><kx-option>Call</kx-option></kx-menu></kx-menu-button>';

it.each(['kx-list-view', 'kx-stream-list', 'kx-waterfall-layout', 'kx-table', 'kx-data-grid'])(
  'keys continue from the next row of a %s when a row is removed whose menu is open',
  async (tag) => {
    const rows = observableArray(Array.from({ length: 8 }, (_none, id) => ({ id })));
    await page.show(
      `<${tag}><template slot="itemTemplate" data-kx-as="item"><p :title="[[item.data.id]]">${menuButton}</p></template></${tag}>`,
    );
    const element = page.find(tag);
    const draw = ({ data }: { readonly data: unknown }) =>
      Object.assign(document.createElement('p'), { title: String(data), innerHTML: menuButton });
    Object.assign(element.style, { display: 'block', blockSize: '500px', inlineSize: '400px' });
    Object.assign(element, {
      data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
      ...(tag === 'kx-table' && { columns: [{ field: 'id', renderer: draw }] }),
      ...(tag === 'kx-data-grid' && { cell: { renderer: (cell: { data: unknown }) => ({ insert: draw(cell) }) } }),
    });
    await page.settle();
    await userEvent.click(element.querySelector('p[title="3"] button') ?? element);
    await page.settle();
    rows.value = rows.value.filter(({ id }) => id !== 3);
    await page.settle();
    await userEvent.keyboard(tag === 'kx-waterfall-layout' ? '{ArrowRight}' : '{ArrowDown}');
    await page.settle();
    const marked = element.querySelector('.kx-focus p, .kx-datagrid-active p');
    expect(marked?.getAttribute('title')).toBe('5');
  },
);
