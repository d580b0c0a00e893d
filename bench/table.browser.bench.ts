/*
 * Measures a table of the `kxs` library against Tabulator with the same made-up rows. Each side is
 * wrapped in one shape of sorting, changing and resizing functions whose promises resolve once the
 * step is done, so the same scenario runs on either side. A scenario's table is built by `show`
 * before the timed part, while the drawing measurements build theirs inside it. Timed work ends by
 * reading the layout, and the page is emptied afterwards, because all tables go straight into the
 * body. The last measurement compares our table only with itself.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Context } from 'kxs/kxcontext';
import { type ObservableArray, observableArray } from 'kxs/kxobservable';
import { TabulatorFull } from 'tabulator-tables';
import { measure } from './harness.ts';
import 'app/theme/index.css';
import 'kxs/kxtable';
import 'tabulator-tables/dist/css/tabulator.min.css';

type Row = Readonly<Record<string, string | number>> & { readonly id: number };

const fields = Array.from({ length: 10 }, (_, at) => `column${at}`);
/**
 * Even columns hold numbers and odd ones text. Since 7919 shares no factor with 1000, the first
 * 1000 ids give different numbers in scrambled order: `column0` starts with 0, 919, 838. Sorting
 * by it therefore really moves rows.
 */
const makeRows = (length: number): readonly Row[] =>
  Array.from({ length }, (_, id) => ({
    id,
    ...Object.fromEntries(
      fields.map((field, at) => [field, at % 2 === 0 ? (id * 7919 + at) % 1000 : `Customer ${id}`]),
    ),
  }));
const rows = makeRows(500);
const manyRows = makeRows(2000);

/** Copies the rows for each table, because Tabulator writes into them. */
const copy = (list: readonly Row[]): Row[] => list.map((row) => ({ ...row }));

/** A table of either side, with all its rows drawn. */
interface ShownTable {
  readonly scroller: Element;
  sort(field: string): Promise<unknown>;
  change(row: Row): Promise<unknown>;
  resize(width: number): Promise<unknown>;
}

interface TableOptions {
  readonly rows?: readonly Row[];
  /** Whether rows have check boxes. */
  readonly hasBoxes?: boolean;
}

const untilReady = () => Context.getPageContext().getBusyContext().whenReady(60_000);

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/**
 * The binding attribute is set before the element enters the page, because a custom element starts
 * its work when it is connected. The fixed size makes the rows overflow, so there is something to
 * scroll.
 */
function makeContainer(tag: 'kx-table' | 'div'): HTMLElement {
  const container = document.createElement(tag);
  container.dataset.kxBindingProvider = 'none';
  Object.assign(container.style, { blockSize: '600px', inlineSize: '800px' });
  document.body.append(container);
  return container;
}

/**
 * Assigns a new array instead of changing the old one in place. Rows are matched by `id`, and an
 * unknown `id` leaves the same rows in the list.
 */
const replaceRow = (list: ObservableArray<Row>, row: Row) => {
  list.value = list.value.map((each) => (each.id === row.id ? row : each));
};

/** Resolves as soon as the content of a table changes. */
const waitForChange = (table: Element) =>
  new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      observer.disconnect();
      resolve();
    });
    // Only added or removed nodes count, at any depth. A changed attribute alone doesn't resolve
    // the promise.
    observer.observe(table.querySelector('tbody') ?? table, { childList: true, subtree: true });
  });

async function showOurs({ rows: initialRows = rows, hasBoxes = false }: TableOptions = {}): Promise<ShownTable> {
  const list = observableArray(copy(initialRows));
  const data = new ArrayDataProvider(list, { keyAttributes: 'id' });
  const columns = fields.map((field) => ({ id: field, headerText: field, field, minWidth: 100 }));
  const selectionMode = hasBoxes ? { row: 'multiple' } : null;
  const table = Object.assign(makeContainer('kx-table'), { data, columns, scrollPolicy: 'loadAll', selectionMode });
  await untilReady();
  return {
    scroller: table.querySelector('.kx-table-scroller') ?? table,
    sort: (field) => {
      // Headers are found by position, so they must be in the order of `fields`, without another
      // header before them.
      const header = table.querySelectorAll('th')[fields.indexOf(field)];
      header?.querySelector<HTMLElement>('.kx-table-sort-icon-container')?.click();
      return untilReady();
    },
    change: (row) => {
      // The observer has to be in place before the row is replaced. Otherwise, the change could be
      // drawn first and the promise would stay pending.
      const changeShown = waitForChange(table);
      replaceRow(list, row);
      return changeShown;
    },
    // Columns are resized with a short delay, so that users can drag the edge of the window smoothly.
    resize: async (width) => {
      const [header] = table.querySelectorAll('th');
      const widthBefore = header?.offsetWidth;
      table.style.inlineSize = `${width}px`;
      // Ends only when the first header gets another width, so callers must pass a width that
      // changes it. Ten columns of at least 100 pixels need 1000, which is more than the initial
      // 800, so 1500 gives them room to grow.
      while (header?.offsetWidth === widthBefore) await nextFrame();
    },
  };
}

async function showTheirs(): Promise<ShownTable> {
  const container = makeContainer('div');
  const table = new TabulatorFull(container, {
    data: copy(rows),
    columns: fields.map((field) => ({ title: field, field, minWidth: 100 })),
    // By default, it only draws the visible rows.
    renderVertical: 'basic',
    height: '600px',
  });
  // Tabulator builds its table asynchronously, and calls such as `setSort` need the finished one.
  await new Promise<void>((resolve) => table.on('tableBuilt', resolve));
  return {
    scroller: container.querySelector('.tabulator-tableholder') ?? container,
    sort: async (field) => table.setSort(field, 'asc'),
    // Tabulator finds the row to update by its `id`, which is its default index field.
    change: (row) => table.updateData([row]),
    resize: async (width) => {
      container.style.inlineSize = `${width}px`;
      table.redraw();
    },
  };
}

const show = async (side: 'work' | 'baseline') => {
  const table = await (side === 'work' ? showOurs : showTheirs)();
  // Waits for the first frame, in which the browser paints the table. This isn't part of the measurement.
  for (let frame = 0; frame < 2; frame++) await nextFrame();
  return table;
};
/** Only a few, because Tabulator takes long to draw its table before each run. */
const rounds = 5;

const cleanUp = () => document.body.replaceChildren();

/** Includes the time that the browser needs for the layout. */
const layOutAfter = async (work: Promise<unknown>) => {
  // The work has already started when it gets here as a promise. The sizes are read after it,
  // which forces the browser to compute the layout within the measured time.
  await work;
  return document.body.scrollHeight + document.body.getBoundingClientRect().height;
};

measure({
  name: 'table/draw 500 rows of 10 columns',
  goal: 1,
  rounds,
  prepare: cleanUp,
  work: () => layOutAfter(showOurs()),
  baseline: () => layOutAfter(showTheirs()),
  cleanUp,
});

/**
 * Both sides run the same steps. They differ only in the table that `show` prepares for them.
 */
const forBothSides = (work: (table: ShownTable) => Promise<unknown>) => ({
  prepare: show,
  work: (table: ShownTable) => layOutAfter(work(table)),
  baseline: (table: ShownTable) => layOutAfter(work(table)),
  cleanUp,
  rounds,
});

measure({
  name: 'table/scroll through 500 rows',
  goal: 1,
  ...forBothSides(async ({ scroller }) => {
    // Eight positions from 0 to 14,000, with a frame after each, so that the browser can't merge
    // them into one jump.
    for (let top = 0; top < 16_000; top += 2000) {
      scroller.scrollTop = top;
      await nextFrame();
    }
  }),
});
measure({ name: 'table/sort 500 rows', goal: 1, ...forBothSides((table) => table.sort('column0')) });
// In row 3, `column2` holds (3 * 7919 + 2) % 1000 = 759 before it becomes a text.
measure({
  name: 'table/change one cell of 500 rows',
  goal: 1,
  ...forBothSides((table) => table.change({ ...rows[3], id: 3, column2: 'Changed' })),
});
measure({ name: 'table/resize with 500 rows', goal: 1, ...forBothSides((table) => table.resize(1500)) });
measure({
  name: 'table/draw 2,000 rows with check boxes, against the same without',
  goal: 1.2,
  rounds,
  prepare: cleanUp,
  work: () => layOutAfter(showOurs({ rows: manyRows, hasBoxes: true })),
  baseline: () => layOutAfter(showOurs({ rows: manyRows })),
  cleanUp,
});
