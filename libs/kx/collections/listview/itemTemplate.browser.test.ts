import { run } from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Composite } from 'kxs/kxcomposite';
import { Context } from 'kxs/kxcontext';
import { observable, observableArray } from 'kxs/kxobservable';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxlistview';

const settle = () => Context.getPageContext().getBusyContext().whenReady(5000);

it('draws rows by the template of the page, whose controls the user reaches from the row', async () => {
  const rows = observableArray([
    { id: 1, name: 'Ballymore' },
    { id: 2, name: 'Kerrigan' },
  ]);
  const chosen = observable<unknown>(2);
  class ViewModel {
    readonly data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    readonly chosen = chosen;
  }
  Composite.register('test-list-page', {
    view: `<kx-list-view aria-label="Customers" data="[[data]]" current-item="{{chosen}}" selection-mode="single">
      <template slot="itemTemplate" data-kx-as="item"><li :class="[['of-' + item.data.id]]">
        <kx-bind-text value="[[item.data.name]]"></kx-bind-text> <button type="button">Call</button>
      </li></template></kx-list-view>`,
    viewModel: ViewModel,
    metadata: {},
  });
  const page = document.createElement('test-list-page');
  page.dataset.kxBindingProvider = 'none';
  document.body.append(page);
  await settle();
  const textOf = (selector: string) => page.querySelector(selector)?.textContent.replace(/\s+/g, ' ').trim();
  expect([textOf('.of-1'), textOf('.kx-listview-current-item')]).toEqual(['Ballymore Call', 'Kerrigan Call']);
  rows.value = rows.value.map((row) => ({ ...row, name: `${row.name} & Sons` }));
  await settle();
  expect([textOf('.of-1'), textOf('.kx-listview-current-item')]).toEqual([
    'Ballymore & Sons Call',
    'Kerrigan & Sons Call',
  ]);
  await userEvent.tab();
  await userEvent.keyboard('{ArrowUp}{F2}');
  expect([document.activeElement?.textContent, chosen.value]).toEqual(['Call', 1]);
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement?.className).toContain('of-1');
  await userEvent.tab();
  expect(page.contains(document.activeElement)).toBe(false);
  expect((await run(page, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(({ id }) => id)).toEqual([]);
  page.remove();
  await settle();
});
