import { actions, type model, services, state, util } from 'vkcore';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const { store } = state;

function labelledSelect(label: string) {
  const select = make('select', { className: 'vkm-field-value' });
  const field = make(
    'label',
    { className: 'vkm-field' },
    make('span', { className: 'vkm-field-label' }, label),
    select,
  );
  return { field, select };
}

/**
 * Returns the options of a field for this record. If the list depends on another field, these are the options for that
 * field's value.
 */
function findItems(objectName: string, { name, lov }: model.Attribute, row: model.Row) {
  const lists = store.getState().lov[objectName];
  const parent = lov?.getParentLov();
  return lists?.[parent ? `${name}_${row.get(parent)}` : name]?.data;
}

/** Shows the fields of a new record that have lists of values. Returns a function that removes their listeners. */
async function showFields(host: HTMLElement, objectName: string): Promise<() => void> {
  const row = await new services.DataManager().createRow(objectName, 'edit');
  const request = { objectName, row };
  const fields = [...row.getDefinition().getFields().values()].filter(({ isLov }) => isLov);
  const updates = fields.map((attribute) => {
    const { field, select } = labelledSelect(attribute.label ?? attribute.name);
    select.onchange = () => {
      row.set(attribute.name, select.value);
      void store.dispatch(actions.refreshParentLov(request, attribute.name));
    };
    host.append(field);
    let shownItems: unknown;
    return () => {
      const items = findItems(objectName, attribute, row);
      if (items === shownItems) return;
      shownItems = items;
      const options = (items ?? []).map((item) => new Option(String(item.Meaning), String(item.LookupCode)));
      select.replaceChildren(new Option(), ...options);
      select.value = String(row.get(attribute.name) ?? '');
    };
  });
  const end = store.subscribe(() => {
    for (const update of updates) update();
  });
  for (const { name } of fields) void store.dispatch(actions.fetchLov(request, name, row, true));
  return end;
}

export const piece: Piece = {
  title: 'Lists of values',
  needsCore: true,
  render(host) {
    const types = util.Utility.getTypeLibResourceNames();
    const { field, select } = labelledSelect('Type');
    select.append(...types.map((name) => new Option(name)));
    const container = make('div');
    let end = Promise.resolve(() => {});
    const show = () => {
      void end.then((endFields) => endFields());
      const fields = make('div', { className: 'workbench-form' });
      container.replaceChildren(fields);
      end = showFields(fields, select.value);
    };
    select.onchange = show;
    host.append(make('div', { className: 'workbench-form' }, field), container);
    show();
    return () => void end.then((endFields) => endFields());
  },
};
