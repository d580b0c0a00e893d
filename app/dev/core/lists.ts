import { actions, type model, state, util, webstore } from 'vkcore';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const key = 'workbench';
const { store } = state;
const { FORCE_OFFLINE_KEY, HOST_KEY } = util.Constants;

interface Entry {
  readonly isLoading?: boolean;
  readonly isRemoteLoading?: boolean;
  readonly data?: model.CollectionOfRows | undefined;
  readonly error?: string | undefined;
}

/** Buttons of which one is chosen at a time. */
function choice(labels: readonly string[], choose: (label: string) => void): HTMLElement {
  const buttons = labels.map((label, index) =>
    make('button', { type: 'button', className: 'vkm-chip', ariaPressed: `${index === 0}` }, label),
  );
  for (const button of buttons) {
    button.onclick = () => {
      for (const other of buttons) other.ariaPressed = `${other === button}`;
      choose(button.textContent);
    };
  }
  return make('div', { className: 'workbench-row' }, ...buttons);
}

function describe({ isLoading, isRemoteLoading, data, error }: Entry = {}): string {
  const phase = isLoading ? 'Asking the device' : isRemoteLoading ? 'Asking the server' : 'Done';
  const rows = data && `${data.getRowCount()} records, answered by: ${data.getSource() ?? 'nobody'}`;
  return [phase, rows, error].filter(Boolean).join(' · ');
}

/** Calls `show` with an entry of the state whenever another one stands there. */
function follow(entryOf: () => Entry | undefined, show: (entry: Entry | undefined) => void): () => void {
  let shown: Entry | undefined;
  return store.subscribe(() => {
    const entry = entryOf();
    if (entry === shown) return;
    shown = entry;
    show(entry);
  });
}

export const piece: Piece = {
  title: 'Lists and records',
  render(host) {
    const session = webstore.WebStoreFactory.getSessionStore();
    const server = session.get(HOST_KEY);
    const reach = (way: string) => {
      session.set(FORCE_OFFLINE_KEY, way === 'No network');
      session.set(HOST_KEY, way === 'Server fails' ? 'fails.invalid' : server);
    };
    const types = util.Utility.getTypeLibResourceNames();
    if (types.length === 0) {
      host.append(make('p', { className: 'workbench-note' }, 'Start the core first: see "Bootstrap" in the list.'));
      return undefined;
    }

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
        void store.dispatch(
          actions.fetchDetail(key, { objectName: row._getResourceName(), row: row.getCurrentValues() }),
        );
      const title = row.getPrimaryDisplayAttributeName() || String(row.getPrimaryKeyValue());
      return make(
        'button',
        { type: 'button', className: 'vkm-button vkm-button-small vkm-button-second', onclick },
        title,
      );
    };
    const ends = [
      follow(
        () => store.getState().list[key],
        (entry) => {
          listState.textContent = describe(entry);
          rows.replaceChildren(...(entry?.data?.getRows() ?? []).map(card));
        },
      ),
      follow(
        () => store.getState().detail[key],
        (entry) => {
          record.hidden = !entry;
          recordState.textContent = describe(entry);
          const facts = Object.entries(entry?.data?.getRows()[0]?.getCurrentValues() ?? {});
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
      choice(['Server answers', 'Server fails', 'No network'], reach),
      make('div', { className: 'workbench-form' }, text.field),
      record,
      make('h3', {}, 'List'),
      listState,
      rows,
      more,
    );
    fetchList();
    return () => {
      reach('Server answers');
      for (const end of ends) end();
    };
  },
};
