/*
 * Checks how `kx-bind-for-each` shows the rows of an `ArrayDataProvider` and which elements
 * survive a change. Rows from a provider arrive later, so each check first waits until the page is
 * no longer busy. The first test binds a copy by hand in a detached element, while the second uses
 * the test page, since only an element in the document can have focus.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Context } from 'kxs/kxcontext';
import { observable, observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { HtmlUtils } from '../kernel/html.ts';
import { compileView } from './compileView.ts';

const page = useTestPage();

it('repeats a template for the rows of a data provider, and follows changes until the provider is replaced', async () => {
  const customers = observableArray([{ name: 'Kim' }, { name: 'Lee' }]);
  const list = observable<unknown>(new ArrayDataProvider(customers));
  const markup = `<kx-bind-for-each data="[[list]]"><template data-kx-as="row">
    <i><kx-bind-text value="[[row.index + row.data.name]]"></kx-bind-text></i>
  </template></kx-bind-for-each>`;
  const copy = compileView(HtmlUtils.stringToNodeArray(markup)).copy();
  const unbind = copy.bind({ $data: { list } });
  const host = document.createElement('section');
  host.append(copy.content);
  // The check before the wait proves that the preceding change made the page busy. Otherwise the
  // wait could end at once and old texts would be read.
  const textsOnceReady = async () => {
    expect(Context.getPageContext().getBusyContext().isReady()).toBe(false);
    await Context.getPageContext().getBusyContext().whenReady();
    return [...host.querySelectorAll('i')].map(({ textContent }) => textContent);
  };

  expect(await textsOnceReady()).toEqual(['0Kim', '1Lee']);
  const [, lee] = host.querySelectorAll('i');
  // Kim is replaced by two rows, so Lee moves from index 1 to 2. The `toBe` below requires the
  // same element, not a new one with the same text.
  customers.splice(0, 1, { name: 'Ann' }, { name: 'Bo' });
  expect(await textsOnceReady()).toEqual(['0Ann', '1Bo', '2Lee']);
  expect(host.querySelectorAll('i')[2]).toBe(lee);
  list.value = new ArrayDataProvider([{ name: 'Zoe' }]);
  // Checked before the wait: the old provider must let go of its array as soon as it is replaced.
  expect(customers.isFollowed).toBe(false);
  expect(await textsOnceReady()).toEqual(['0Zoe']);
  // A plain array is shown at once, so the text is read without a wait.
  list.value = [{ name: 'Max' }];
  expect(host.querySelector('i')?.textContent).toBe('0Max');
  unbind();
});

it('keeps a row and its focus when its data changes or the row moves, and its key stays the same', async () => {
  const customers = observableArray([{ id: { no: 1 }, name: 'Kim' }]);
  const markup = `<kx-bind-for-each data="[[list]]"><template>
    <input :title="[[$current.data.name]]">
  </template></kx-bind-for-each>`;
  await page.bind(markup, { list: new ArrayDataProvider(customers, { keyAttributes: 'id' }) });
  const input = page.find('input');
  input.focus();
  // Kim's `id` is a new object with equal content, so the row can only be found again if keys are
  // compared by content. It also moves from index 0 to 1.
  customers.value = [
    { id: { no: 2 }, name: 'Ann' },
    { id: { no: 1 }, name: 'Kim Lee' },
  ];
  await page.settle();
  expect([document.activeElement, input.title]).toEqual([input, 'Kim Lee']);
  // The application moves the row in two steps.
  customers.unshift(...customers.splice(1, 1));
  // Kim is missing from the array between the two steps. The input keeps its focus only if the row
  // isn't dropped at that moment.
  await page.settle();
  expect(document.activeElement).toBe(input);
});
