import { actions, type model, state, util } from 'vkcore';
import { choice } from '../choice.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createConnectionChoice, follow } from '../records.ts';
import { keepFocus } from '../replaceContent.ts';

const key = 'workbench-edit';
const { store } = state;

function button(label: string, onclick: () => void, style = 'vkm-button-second'): HTMLElement {
  return make('button', { type: 'button', className: `vkm-button vkm-button-small ${style}`, onclick }, label);
}

function titleOf(row: model.Row): string {
  const title = row.getPrimaryDisplayAttributeName() || String(row.getPrimaryKeyValue() ?? 'New');
  return row.isFavorite() ? `★ ${title}` : title;
}

/** Creates input fields for some text attributes of the row. Typing changes the row immediately. */
function textFields(row: model.Row): readonly HTMLElement[] {
  const attributes = [...row.getDefinition().getFields().values()].filter(
    ({ type, updatable, isLov }) => type === 'string' && updatable && !isLov,
  );
  return attributes.slice(0, 6).map(({ name, label = name }) => {
    const { field, input } = labelledInput(label, String(row.get(name) ?? ''));
    input.oninput = () => row.set(name, input.value);
    return field;
  });
}

/** Shows the pending writes. */
function showQueue(container: HTMLElement): void {
  const writes = store.getState().ptq.transactions?.data ?? [];
  const items = writes.map(({ seqNo, type, objectType, transactionStatus, exception, row }) => {
    const description = [type, objectType, row && titleOf(row), transactionStatus, exception]
      .filter(Boolean)
      .join(' · ');
    const buttons = [button('Cancel', () => void store.dispatch(actions.deletePTQTransactions([seqNo])))];
    if (transactionStatus === 'failed') {
      buttons.push(button('Retry', () => void store.dispatch(actions.retryPTQTransactions([seqNo]))));
    }
    return make('li', {}, description, make('div', { className: 'workbench-row' }, ...buttons));
  });
  keepFocus(container, () =>
    container.replaceChildren(...(items.length > 0 ? items : [make('li', {}, 'No pending writes')])),
  );
}

export const piece: Piece = {
  title: 'Edit records',
  needsCore: true,
  render(host) {
    const types = util.Utility.getTypeLibResourceNames();
    let [objectName = ''] = types;
    let edited: model.Row | undefined;
    const fields = make('div', { className: 'workbench-form' });
    const outcome = make('p', { className: 'workbench-note', role: 'status' });
    const rows = make('div', { className: 'workbench-row' });
    const queue = make('ol', { className: 'workbench-log', ariaLabel: 'Pending writes' });

    const fetchList = () => void store.dispatch(actions.fetch(key, { objectName }));
    const edit = (row: model.Row | undefined) => {
      if (row === edited) return;
      edited = row;
      keepFocus(fields, () => fields.replaceChildren(...(row ? textFields(row) : [])));
    };
    const open = (row: model.Row) =>
      void store.dispatch(actions.fetchDetail(key, { objectName, row: row.currentValues }));
    /** Ignores rejections, because the state also contains the error. */
    const withEdited = (work: (row: model.Row) => Promise<unknown>) => () =>
      void (edited && work(edited).catch(() => {}));

    const connectionChoice = createConnectionChoice(
      ['Server answers', 'No network'],
      () => void store.dispatch(actions.processPendingTransactionQ()),
    );
    const ends = [
      follow(
        ({ list }) => list[key]?.data,
        (page) => {
          const buttons = (page?.rows ?? []).map((row) => button(titleOf(row), () => open(row)));
          keepFocus(rows, () => rows.replaceChildren(...buttons));
        },
      ),
      follow(
        ({ detail }) => detail[key]?.data,
        (page) => edit(page?.rows[0]),
      ),
      follow(
        ({ row }) => row[key],
        (entry) => {
          const { isLoading, error, data } = entry ?? {};
          outcome.textContent = isLoading ? 'Saving' : (error ?? `Done: ${data ? titleOf(data) : ''}`);
        },
      ),
      follow(
        ({ row }) => row,
        (writes) => {
          if (Object.values(writes).every(({ isLoading }) => !isLoading)) fetchList();
        },
      ),
      follow(
        ({ ptq }) => ptq.transactions?.data,
        () => showQueue(queue),
      ),
    ];

    host.append(
      choice(types, (type) => {
        objectName = type;
        edit(undefined);
        fetchList();
      }),
      connectionChoice.element,
      fields,
      make(
        'div',
        { className: 'workbench-row' },
        button('New', async () => edit(await store.dispatch(actions.fetchNewRow(`${key}-create`, { objectName })))),
        button(
          'Save',
          withEdited((row) => store.dispatch(actions.commitRow(key, { objectName }, row))),
          '',
        ),
        button(
          'Favorite',
          withEdited((row) => store.dispatch(actions.toggleFavorite(key, { objectName }, row))),
        ),
        button(
          'Delete',
          withEdited(async (row) => {
            await store.dispatch(actions.deleteRow(key, { objectName, type: 'list' }, row));
            if (store.getState().row[key]?.success) edit(undefined);
          }),
        ),
      ),
      outcome,
      make('h3', {}, 'Pending writes'),
      queue,
      make('h3', {}, 'List'),
      rows,
    );
    showQueue(queue);
    fetchList();
    return () => {
      connectionChoice.end();
      for (const end of ends) end();
    };
  },
};
