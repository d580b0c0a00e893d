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

/** The list of a field as it is for the record: the part for the value that it depends on, where it depends on one. */
function findItems(objectName: string, { name, lov }: model.Attribute, row: model.Row) {
  const lists = store.getState().lov[objectName];
  const parent = lov?.getParentLov();
  return lists?.[parent ? `${name}_${row.get(parent)}` : name]?.data;
}

/** A new record's fields with lists of values. Returns what ends them. */
async function showFields(host: HTMLElement, objectName: string): Promise<() => void> {
  const row = await new services.DataManager().createRow(objectName, 'edit');
  const request = { objectName, row };
  const fields = [...row.getDefinition().getFields().values()].filter(({ isLov }) => isLov);
  const fills = fields.map((attribute) => {
    const { field, select } = labelledSelect(attribute.label ?? attribute.name);
    select.onchange = () => {
      row.set(attribute.name, select.value);
      void store.dispatch(actions.refreshParentLov(request, attribute.name));
    };
    host.append(field);
    let shown: unknown;
    return () => {
      const items = findItems(objectName, attribute, row);
      if (items === shown) return;
      shown = items;
      const options = (items ?? []).map((item) => new Option(String(item.Meaning), String(item.LookupCode)));
      select.replaceChildren(new Option(), ...options);
      select.value = String(row.get(attribute.name) ?? '');
    };
  });
  const end = store.subscribe(() => {
    for (const fill of fills) fill();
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
    const place = make('div');
    let end = Promise.resolve(() => {});
    const show = () => {
      void end.then((endFields) => endFields());
      const fields = make('div', { className: 'workbench-form' });
      place.replaceChildren(fields);
      end = showFields(fields, select.value);
    };
    select.onchange = show;
    host.append(make('div', { className: 'workbench-form' }, field), place);
    show();
    return () => void end.then((endFields) => endFields());
  },
};
