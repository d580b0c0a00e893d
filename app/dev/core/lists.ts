import { actions, type model, state, util } from 'vkcore';
import { button } from '../button.ts';
import { choice } from '../choice.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createConnectionChoice, describeEntry, follow } from '../records.ts';
import { keepFocus } from '../replaceContent.ts';

const key = 'workbench';
const { store } = state;

export const piece: Piece = {
  title: 'Lists and records',
  needsCore: true,
  render(host) {
    const types = util.Utility.getTypeLibResourceNames();
    let objectName = types[0] ?? '';
    const text = labelledInput('Search for', '', { type: 'search' });
    const request = () => ({ objectName, elastic: { searchText: text.input.value } });
    const fetchList = () => void store.dispatch(actions.fetch(key, request()));
    text.input.onchange = fetchList;
    const more = make('button', { type: 'button', className: 'vkm-button vkm-button-small' }, 'More');
    more.onclick = () => void store.dispatch(actions.fetchNext(key, request()));

    const rows = make('div', { className: 'workbench-row' });
    const listState = make('p', { className: 'workbench-note', role: 'status' });
    const values = make('dl', { className: 'workbench-tile' });
    const recordState = make('p', { className: 'workbench-note', role: 'status' });
    const record = make('section', { hidden: true }, make('h3', {}, 'Record'), recordState, values);

    const card = (row: model.Row) => {
      const onclick = () =>
        void store.dispatch(actions.fetchDetail(key, { objectName: row._getResourceName(), row: row.currentValues }));
      const title = row.getPrimaryDisplayAttributeName() || String(row.getPrimaryKeyValue());
      return button(title, onclick);
    };
    const connectionChoice = createConnectionChoice(['Server answers', 'Server fails', 'No network']);
    const ends = [
      follow(
        ({ list }) => list[key],
        (entry) => {
          listState.textContent = describeEntry(entry);
          keepFocus(rows, () => rows.replaceChildren(...(entry?.data?.rows ?? []).map(card)));
        },
      ),
      follow(
        ({ detail }) => detail[key],
        (entry) => {
          record.hidden = !entry;
          recordState.textContent = describeEntry(entry);
          const facts = Object.entries(entry?.data?.rows[0]?.currentValues ?? {});
          values.replaceChildren(
            ...facts.flatMap(([name, value]) => [
              make('dt', {}, name),
              make('dd', {}, typeof value === 'object' ? JSON.stringify(value) : String(value)),
            ]),
          );
        },
      ),
    ];

    host.append(
      choice(types, (type) => {
        objectName = type;
        fetchList();
      }),
      connectionChoice.element,
      make('div', { className: 'workbench-form' }, text.field),
      record,
      make('h3', {}, 'List'),
      listState,
      rows,
      more,
    );
    fetchList();
    return () => {
      connectionChoice.end();
      for (const end of ends) end();
    };
  },
};
