/*
 * Checks in a real browser that components keep working when `kx-bind-for-each` or a renderer
 * creates their content. Most tests bind a list of names inside a component, assign a new array to
 * the observable, let the page settle, and then compare the DOM with the array. They look at the
 * order and number of rows, and at what happens to focus, to existing inputs and to clicks while
 * rows change. One test instead gives collection components renderer functions that create
 * elements without any bindings.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxbuttonset';
import 'kxs/kxcheckboxset';
import 'kxs/kxconveyorbelt';
import 'kxs/kxdatagrid';
import 'kxs/kxfilmstrip';
import 'kxs/kxformlayout';
import 'kxs/kxinputtext';
import 'kxs/kxlistview';
import { observable } from 'kxs/kxobservable';
import 'kxs/kxradioset';
import 'kxs/kxtable';
import { clickAt, useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { randomFrom } from '../testing/random.testing.ts';

const page = useTestPage();

const option = '<kx-option class="row" :value="[[$current.data]]" :title="[[$current.data]]"></kx-option>';

it.each([
  ['kx-form-layout', '<kx-input-text class="row" :title="[[$current.data]]" label-hint="A"></kx-input-text>', 'input'],
  ['kx-radioset', option, 'input'],
  ['kx-checkboxset', option, 'input'],
  ['kx-buttonset-one', option, 'input'],
  ['kx-buttonset-many', option, 'input'],
  ['kx-film-strip', '<button class="row" :title="[[$current.data]]">A</button>', '.row'],
  ['kx-conveyor-belt', '<button class="row" :title="[[$current.data]]">A</button>', '.row'],
])(
  '%s shows all rows of a list in order after rows are added, removed or moved, without extra cells',
  async (tag, row, part) => {
    const names = observable<readonly string[]>(['a', 'b', 'c']);
    await page.bind(
      `<${tag}><kx-bind-for-each data="[[names]]"><template>${row}</template></kx-bind-for-each></${tag}>`,
      { names },
    );
    const element = page.find(tag);
    const titles = () => [...element.querySelectorAll<HTMLElement>('.row')].map(({ title }) => title);
    const random = randomFrom(7);
    // Each step starts from the list that the previous one left, so a mistake in an early update
    // can also show up later.
    for (let step = 0; step < 30; step++) {
      const next = [...names.value];
      // Nothing can be taken out of an empty list, so `moved` is then the empty string, and the
      // next line has to insert a row.
      const [moved = ''] = random(2) ? next.splice(random(next.length), 1) : [];
      // Putting the removed name back makes a move: taking b out of a, b, c and inserting it at
      // index 2 gives a, c, b. Otherwise the new row is named after the step, which keeps all
      // names distinct. If nothing was removed, a row is always inserted.
      if (random(3) || !moved) next.splice(random(next.length + 1), 0, moved && random(2) ? moved : `${step}`);
      names.value = next;
      await page.settle();
      if ('refresh' in element && typeof element.refresh === 'function') element.refresh();
      await page.settle();
      // The step is part of both arrays so that a failure shows which update broke the list. The
      // count of parts finds leftover cells or inputs that the titles alone would not reveal.
      expect([step, titles(), element.querySelectorAll(part).length]).toEqual([step, next, next.length]);
    }
  },
);

it.each([
  ['kx-table', 'columns', (renderer: object) => [{ field: 'id', renderer }]],
  ['kx-list-view', 'item', (renderer: object) => ({ renderer })],
  ['kx-data-grid', 'cell', (renderer: object) => ({ renderer })],
] as const)('%s shows fields that a renderer creates without bindings', async (tag, option, toOption) => {
  const create = () => Object.assign(document.createElement('kx-input-text'), { labelHint: 'Name' });
  // The two ways for a renderer to deliver its element: returning it as `insert`, or appending it
  // to the parent and returning nothing. The parent in `cellContext` takes precedence over the one
  // passed directly.
  const renderers = [
    () => ({ insert: create() }),
    ({ parentElement, cellContext }: { parentElement: Element; cellContext?: { parentElement: Element } }) =>
      void (cellContext?.parentElement ?? parentElement).append(create()),
  ];
  for (const renderer of renderers) {
    const data = new ArrayDataProvider([{ id: 1 }], { keyAttributes: 'id' });
    await page.bind(`<${tag} data="[[data]]" ${option}="[[value]]"></${tag}>`, { data, value: toOption(renderer) });
    // The inner input counts only once its `kx-input-text` has the class `kx-complete`, so a field
    // that is inserted but never completes fails here.
    await expect.poll(() => page.find(tag).querySelectorAll('kx-input-text.kx-complete input').length).toBe(1);
    page.host.replaceChildren();
  }
});

it.each(['kx-radioset', 'kx-checkboxset', 'kx-buttonset-one', 'kx-buttonset-many'])(
  '%s keeps the focus when the focused row is removed',
  async (tag) => {
    const names = observable(['a', 'b', 'c']);
    await page.bind(
      `<${tag}><kx-bind-for-each data="[[names]]"><template>${option}</template></kx-bind-for-each></${tag}>`,
      { names },
    );
    const element = page.find(tag);
    // Index 1 is b here. After b is removed, index 1 is c, so the focus has to move on to the row
    // that followed.
    element.querySelectorAll('input')[1]?.focus();
    names.value = ['a', 'c'];
    await page.settle();
    await expect.poll(() => document.activeElement).toBe(element.querySelectorAll('input')[1]);
  },
);

it.each(['kx-radioset', 'kx-checkboxset', 'kx-buttonset-one', 'kx-buttonset-many'])(
  '%s keeps the inputs of rows that move, because the user may be pressing one',
  async (tag) => {
    const names = observable(['a', 'b', 'c']);
    await page.bind(
      `<${tag}><kx-bind-for-each data="[[names]]"><template>${option}</template></kx-bind-for-each></${tag}>`,
      { names },
    );
    const element = page.find(tag);
    const inputs = [...element.querySelectorAll('input')];
    names.value = ['c', 'a', 'b'];
    await page.settle();
    // Gives the old index of each input now in the list. A recreated input would give -1. For the
    // order c, a, b the kept inputs give 2, 0, 1.
    const positions = () => [...element.querySelectorAll('input')].map((input) => inputs.indexOf(input));
    await expect.poll(positions).toEqual([2, 0, 1]);
  },
);

it.each([
  ['div', 'button'],
  ['kx-radioset', 'kx-option'],
  ['kx-checkboxset', 'kx-option'],
  ['kx-buttonset-one', 'kx-option'],
  ['kx-buttonset-many', 'kx-option'],
])('%s clicks the row that the user has seen, even if another one has just arrived', async (tag, rowTag) => {
  const names = observable(['Cork', 'Mallow', 'Sligo']);
  const row = `<${rowTag} :value="[[$current.data]]"><kx-bind-text value="[[$current.data]]"></kx-bind-text></${rowTag}>`;
  await page.bind(
    `<${tag}><kx-bind-for-each data="[[names]]"><template>${row}</template></kx-bind-for-each></${tag}>`,
    { names },
  );
  const clicked: unknown[] = [];
  const list = page.find(tag);
  const find = (name: string) =>
    [...list.querySelectorAll('label, button')].find(({ textContent }) => textContent?.trim() === name);
  list.addEventListener('click', ({ target }) => {
    // Clicking a label makes the browser click its input as well, so one press can be reported
    // twice. Both events are traced back to the label's text, and the sets below merge them.
    const control = target instanceof HTMLInputElement ? target.labels?.[0] : target;
    if (control instanceof Element) clicked.push(control.textContent?.trim());
  });
  await page.look();
  // Measured before Ennis arrives, because the click has to hit the place where the user saw
  // Mallow. Once the list is Ennis, Cork, Mallow, Sligo, that second place belongs to Cork. The
  // first click must still count for Mallow, and the later one at the same point for Cork.
  const { left, top } = find('Mallow')?.getBoundingClientRect() ?? new DOMRect();
  names.value = ['Ennis', ...names.value];
  await page.settle();
  await clickAt(left + 9, top + 9);
  await expect.poll(() => new Set(clicked)).toEqual(new Set(['Mallow']));
  // Otherwise, this would be a double click.
  await new Promise((resolve) => setTimeout(resolve, 600));
  clicked.length = 0;
  await clickAt(left + 9, top + 9);
  await expect.poll(() => new Set(clicked)).toEqual(new Set(['Cork']));
});
