import type { model } from 'vkcore';
import { HandOver } from '../navigation/handOver.ts';
import type { FieldPair, RelationProps } from '../navigation/navigationParameters.ts';
import { Constants } from '../vocabulary/index.ts';

/** What the picker was opened for: the field or the relation that is to get what is picked. */
export interface PickedFor extends RelationProps {
  /** "single" fills fields of the record itself. Without it, records are added to what belongs to the record. */
  readonly mode?: string;
}

/** Left under the state id of the screen that the user comes back to. */
export const parkedRow = new HandOver<model.Row>(Constants.CURRENT_ROW);
export const pickedRows = new HandOver<readonly model.Row[]>(Constants.PICKER_SELECTED_ITEM);
export const pickedFor = new HandOver<PickedFor>(Constants.PICKER_FIELD_PROPERTIES);

/** A record that was created to be joined with the parked one, and the child collection whose items join the two. */
export const createdPartner = new HandOver<model.Row>(Constants.M2M_CREATED_ITEM);
export const joiningName = new HandOver<string>(Constants.M2M_INTERSECTION_NAME);
export const joiningProps = new HandOver<RelationProps>(Constants.M2M_INTERSECTION_PROPERTIES);

function addItem(row: model.Row, childName: string, partner: model.Row, mapping: readonly FieldPair[]): void {
  const item = row.getChildRow(childName, row.addNewChildRow(childName)) ?? {};
  for (const { sourceKey, targetKey } of mapping) item[sourceKey] = partner.get(targetKey);
}

/** Puts what was picked into the record. Returns the picked records that now name it, and have to be saved too. */
export function applyPickedRows(
  row: model.Row,
  picked: readonly model.Row[],
  { mode = 'multi', fieldMapping = [], childName }: PickedFor,
): readonly model.Row[] {
  const [first] = picked;
  if (mode === 'single') {
    for (const { sourceKey, targetKey } of fieldMapping) row.put(sourceKey, first?.get(targetKey));
    return [];
  }
  const [link, ...others] = fieldMapping;
  if (childName) {
    // Leads are joined by their numbers, whatever the layout says.
    const isByNumber = childName === 'OpportunityLead' && link;
    const mapping = isByNumber ? [{ sourceKey: 'LeadNumber', targetKey: 'LeadNumber' }, ...others] : fieldMapping;
    for (const each of picked) addItem(row, childName, each, mapping);
    return [];
  }
  if (!link) return [];
  for (const each of picked) each.put(link.targetKey, row.get(link.sourceKey));
  return picked;
}

/** For a screen that the user comes back to. Returns what has changed meanwhile in the order in which it is to be saved. */
export function receiveReturnedRecords(stateId: string): readonly model.Row[] {
  const row = parkedRow.take(stateId);
  if (!row) return [];
  const picked = pickedRows.take(stateId) ?? [];
  const linked = picked.length > 0 ? applyPickedRows(row, picked, pickedFor.take(stateId) ?? {}) : [];
  const partner = createdPartner.take();
  if (partner) {
    const { fieldMapping = [] } = joiningProps.take() ?? {};
    const childName = joiningName.take();
    if (childName) addItem(row, childName, partner, fieldMapping);
  }
  return [...linked, row];
}
