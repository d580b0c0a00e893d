/*
 * Stacks three data providers over one observable array of twelve visits and lets buttons page,
 * add, remove, discard and save. The array provider reads the saved visits, the buffering provider
 * keeps unsaved edits on top of it, and the paging view hands the result to the row element five
 * visits at a time. Rows and buttons share this chain, so edits go into the buffer first and reach
 * the array only through Save.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { BufferingDataProvider } from 'kxs/kxbufferingdataprovider';
import { Composite } from 'kxs/kxcomposite';
import { GroupingDataProvider } from 'kxs/kxgroupingdataprovider';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import { actionsWithLog } from '../actions.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

interface Visit {
  readonly id: number;
  readonly name: string;
  readonly date: number;
}

const day = 24 * 60 * 60 * 1000;
/**
 * The age grows with the square of the id: visit 0 is dated now, visit 3 nine days ago.
 */
const visitAt = (id: number): Visit => ({ id, name: `Visit ${id + 1}`, date: Date.now() - id * id * day });

function registerRows(): void {
  Composite.register('workbench-visits', {
    view: `<kx-bind-for-each data="[[$properties.rows]]"><template data-kx-as="row">
      <p><kx-bind-text value="[[row.data.name]]"></kx-bind-text></p>
    </template></kx-bind-for-each>`,
    metadata: { properties: { rows: { type: 'object' } } },
  });
}

export const piece: Piece = {
  title: 'Pages, edits and sections of data providers',
  render(host) {
    registerRows();
    const visits = observableArray(Array.from({ length: 12 }, (_, id) => visitAt(id)));
    const savedVisits = new ArrayDataProvider(visits, { keyAttributes: 'id' });
    const editedVisits = new BufferingDataProvider<Visit>(savedVisits);
    const page = new PagingDataProviderView<Visit>(editedVisits, { pageSize: 5 });
    // Ids count on from the initial twelve and aren't reused after a removal, so the first added
    // visit gets key 12 and the name "Visit 13".
    let next = visits.value.length;
    const turnTo = async (number: number) => {
      await page.setPage(number);
      return `Page ${page.getPage() + 1} of ${page.getPageCount()}, ${page.totalSize()} visits`;
    };
    const save = () => {
      for (const edit of editedVisits.getSubmittableItems()) {
        editedVisits.setItemStatus(edit, 'submitting');
        // The buttons only add and remove, so an edit that isn't an addition is taken out by its
        // key.
        if (edit.operation === 'add') visits.push(edit.item.data);
        else visits.value = visits.value.filter(({ id }) => id !== edit.item.metadata.key);
      }
    };
    const rows = Object.assign(document.createElement('workbench-visits'), { rows: page });
    host.append(
      make('div', { className: 'workbench-tile' }, rows),
      actionsWithLog({
        'Previous page': () => turnTo(page.getPage() - 1),
        'Next page': () => turnTo(page.getPage() + 1),
        Add: () => {
          const data = visitAt(next++);
          editedVisits.addItem({ data, metadata: { key: data.id } });
        },
        'Remove the first row': async () => {
          const [first] = (await page.fetchByOffset({ offset: 0 })).results;
          if (first) editedVisits.removeItem(first);
        },
        Discard: () => editedVisits.resetAllUnsubmittedItems(),
        Save: save,
        'Show sections': async () => {
          // Groups the saved visits rather than the edited ones, so buffered edits don't appear in
          // the sections.
          const sections = new GroupingDataProvider<Visit>(savedVisits);
          await sections.fetchByOffset({ offset: 0 });
          return sections.treeData.value;
        },
      }),
    );
    void turnTo(0);
    return undefined;
  },
};
