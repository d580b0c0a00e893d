/*
 * Runs a list view with a row template in a real browser and follows it through drawing, a data
 * change and keyboard use. The steps build on each other: the focus and the current item left by
 * one are where the next begins. An accessibility check of the final state ends the test.
 */
import { run } from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { observable, observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxlistview';

const page = useTestPage();

it('draws rows with a template, whose controls can be reached by keyboard', async () => {
  const rows = observableArray([
    { id: 1, name: 'Ballymore' },
    { id: 2, name: 'Kerrigan' },
  ]);
  // Row 2 starts as the current item, so the class for it is expected on Kerrigan.
  const chosen = observable<unknown>(2);
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  await page.bind(
    `<kx-list-view aria-label="Customers" data="[[data]]" current-item="{{chosen}}" selection-mode="single">
      <template slot="itemTemplate" data-kx-as="item"><li :class="[['of-' + item.data.id]]">
        <kx-bind-text value="[[item.data.name]]"></kx-bind-text> <button type="button">Call</button>
      </li></template></kx-list-view>`,
    { data, chosen },
  );
  const textOf = (selector: string) => page.find(selector).textContent?.replace(/\s+/g, ' ').trim();
  expect([textOf('.of-1'), textOf('.kx-listview-current-item')]).toEqual(['Ballymore Call', 'Kerrigan Call']);
  // The rows become new objects with the same ids, so this shows that they are redrawn and that
  // row 2 stays current.
  rows.value = rows.value.map((row) => ({ ...row, name: `${row.name} & Sons` }));
  await page.settle();
  expect([textOf('.of-1'), textOf('.kx-listview-current-item')]).toEqual([
    'Ballymore & Sons Call',
    'Kerrigan & Sons Call',
  ]);
  // Tab enters the list at row 2, the arrow key moves to row 1, and F2 goes on to the button
  // inside it.
  await userEvent.tab();
  await userEvent.keyboard('{ArrowUp}{F2}');
  expect([document.activeElement?.textContent, chosen.value]).toEqual(['Call', 1]);
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement?.className).toContain('of-1');
  // The next Tab has to leave the list, although the row contains a button.
  await userEvent.tab();
  expect(page.host.contains(document.activeElement)).toBe(false);
  expect((await run(page.host, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(({ id }) => id)).toEqual([]);
});
