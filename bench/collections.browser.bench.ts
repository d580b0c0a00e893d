/*
 * Compares a list view with a list of plain elements when 500 rows are drawn, scrolled and
 * changed. Both sides use the same data, the same class names and a container of the same height.
 * `showList` and `showByHand` attach the list to the document and then wait for a frame, so they
 * resolve with a list that is ready for the next step. The scrolling and changing measurements
 * build their list in `prepare` and only measure what happens to it afterwards.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Context } from 'kxs/kxcontext';
import { observableArray } from 'kxs/kxobservable';
import 'kxs/kxlistview';
import { measure } from './harness.ts';

interface Row {
  readonly id: number;
  readonly name: string;
}

const rows: readonly Row[] = Array.from({ length: 500 }, (_, id) => ({ id, name: `Customer ${id}` }));
const untilReady = () => Context.getPageContext().getBusyContext().whenReady(60_000);
/**
 * Resolves in the callbacks of the next frame, which run before that frame is painted.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** Creates a row by hand, with the minimum markup for this list. */
function makeRow({ id, name }: Row): HTMLElement {
  const item = document.createElement('li');
  item.id = `bench-${id}`;
  item.className = 'kx-listview-item-element kx-listview-item';
  item.role = 'row';
  const cell = document.createElement('div');
  cell.className = 'kx-listview-cell-element';
  cell.role = 'gridcell';
  cell.append(name);
  item.append(cell);
  return item;
}

function makeContainer(tag: 'kx-list-view' | 'div'): HTMLElement {
  const container = document.createElement(tag);
  container.className = 'kx-listview';
  container.dataset.kxBindingProvider = 'none';
  container.style.blockSize = '600px';
  return container;
}

const renderer = ({ data, parentElement }: { data: unknown; parentElement: HTMLElement }) => {
  // `Object` allows reading a property of an unknown value. For null it gives an empty object
  // instead of an error.
  parentElement.append(Object(data).name);
};

async function showByHand(container: HTMLElement): Promise<HTMLElement> {
  const list = document.createElement('ul');
  list.className = 'kx-listview-element';
  // All rows are in the list before it enters the document, so the browser lays them out once.
  list.append(...rows.map(makeRow));
  container.append(list);
  document.body.append(container);
  await nextFrame();
  return list;
}

async function showList(data = new ArrayDataProvider<Row>(rows, { keyAttributes: 'id' })): Promise<HTMLElement> {
  // The properties are set before the element is attached, so it already has its data, renderer
  // and scroll policy when it starts to render.
  const list = Object.assign(makeContainer('kx-list-view'), { data, item: { renderer }, scrollPolicy: 'loadAll' });
  document.body.append(list);
  await untilReady();
  await nextFrame();
  return list;
}

measure({
  name: 'collections/draw a list of 500 rows',
  goal: 2.1,
  prepare: () => document.body.replaceChildren(),
  work: () => showList(),
  baseline: () => showByHand(makeContainer('div')),
  cleanUp: () => document.body.replaceChildren(),
});

async function scrollThrough(container: HTMLElement): Promise<void> {
  // Makes 20 steps, from 0 to 19,000, with a frame for each. The browser limits positions beyond
  // the end, so both sides take the same number of steps even if their heights differ.
  for (let top = 0; top < 20_000; top += 1000) {
    container.scrollTop = top;
    await nextFrame();
  }
}

measure({
  name: 'collections/scroll through a list of 500 rows',
  goal: 1.3,
  async prepare(side) {
    // Without an argument, `showList` creates its own provider over the fixed rows.
    if (side === 'work') return showList();
    const container = makeContainer('div');
    await showByHand(container);
    return container;
  },
  work: scrollThrough,
  baseline: scrollThrough,
  cleanUp: (place) => place.remove(),
});

// Disables the animations of added and removed rows, which aren't part of the measurement.
for (const action of ['add', 'remove']) {
  document.documentElement.style.setProperty(`--kx-private-list-view-global-${action}-animation-default`, '""');
}

interface ChangingList {
  change(count: number): void;
  readonly container: HTMLElement;
}

async function makeChangingList(side: 'work' | 'baseline'): Promise<ChangingList> {
  if (side === 'work') {
    const allRows = observableArray(rows);
    const container = await showList(new ArrayDataProvider<Row>(allRows, { keyAttributes: 'id' }));
    // Replaces the row at position 250. The new ids run from 1000 to 1099 and the original ones
    // end at 499, so each change brings a key that the list hasn't had, and the row counts as a
    // new one instead of an update.
    const change = (count: number) => allRows.splice(250, 1, { id: 1000 + count, name: `Customer ${1000 + count}` });
    return { change, container };
  }
  const container = makeContainer('div');
  const list = await showByHand(container);
  // `children` is live, so position 250 is the row from the previous change, not the original one.
  const change = (count: number) =>
    list.children[250]?.replaceWith(makeRow({ id: 1000 + count, name: `Customer ${1000 + count}` }));
  return { change, container };
}

async function changeOften({ change }: ChangingList): Promise<void> {
  for (let count = 0; count < 100; count++) {
    change(count);
    // Lets waiting microtasks run between two changes, but no frame. The changes therefore arrive
    // one after the other, while the wait for the finished list comes once, after the last of
    // them.
    await Promise.resolve();
  }
  await untilReady();
  await nextFrame();
}

measure({
  name: 'collections/change a list of 500 rows a hundred times',
  goal: 12,
  prepare: makeChangingList,
  work: changeOften,
  baseline: changeOften,
  cleanUp: ({ container }) => container.remove(),
});
