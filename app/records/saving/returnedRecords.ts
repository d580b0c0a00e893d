import { actions, log, type model, state } from 'vkcore';
import { HandOver } from '../../navigation/handOver.ts';
import type { FieldPair, RelationProps } from '../../navigation/navigationParameters.ts';
import { Constants } from '../../vocabulary/index.ts';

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

/**
 * Puts what was picked into the record, or a single pick into the item of it that is edited. Returns the picked records that
 * now name it, and have to be saved too.
 */
export function applyPickedRows(
  row: model.Row,
  picked: readonly model.Row[],
  { mode = 'multi', fieldMapping = [], childName }: PickedFor,
  edited = row.currentValues,
): readonly model.Row[] {
  const [first] = picked;
  if (mode === 'single') {
    for (const { sourceKey, targetKey } of fieldMapping) edited[sourceKey] = first?.get(targetKey);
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

/** What a screen finds that the user comes back to. */
export interface ReturnedRecord {
  readonly row: model.Row;
  /** Picked records that now name it. */
  readonly linked: readonly model.Row[];
  /** The fields that a single pick has filled. */
  readonly filled: readonly string[];
}

/** Takes the parked record, with what was picked or created for it meanwhile. */
export function receiveReturnedRecord(
  stateId: string,
  findEdited = (row: model.Row): model.Row['currentValues'] | undefined => row.currentValues,
): ReturnedRecord | undefined {
  const row = parkedRow.take(stateId);
  if (!row) return undefined;
  const [picked = [], purpose = {}] = [pickedRows.take(stateId), pickedFor.take(stateId)];
  const linked = picked.length > 0 ? applyPickedRows(row, picked, purpose, findEdited(row)) : [];
  const { fieldMapping = [], targetEntity } = joiningProps.take() ?? {};
  const [partner, childName] = [createdPartner.take(), joiningName.take()];
  // Every form leaves what it has saved. Only the record that was asked for is meant.
  if (partner && childName && partner._getResourceName() === targetEntity)
    addItem(row, childName, partner, fieldMapping);
  const isFilled = picked.length > 0 && purpose.mode === 'single';
  return { row, linked, filled: isFilled ? (purpose.fieldMapping ?? []).map(({ sourceKey }) => sourceKey) : [] };
}

/** The same in the order in which all of it is to be saved. */
export function receiveReturnedRecords(stateId: string): readonly model.Row[] {
  const returned = receiveReturnedRecord(stateId);
  return returned ? [...returned.linked, returned.row] : [];
}

/** One after the other, since each may name the one before. The user is told when that fails. */
export async function saveReturnedRecords(stateId: string, returned: readonly model.Row[]): Promise<void> {
  for (const row of returned) {
    try {
      await state.store.dispatch(actions.commitRow(`${stateId}-commit`, { objectName: row._getResourceName() }, row));
    } catch (error) {
      log.VKCoreLogger.getLogger().error('What was picked for a record was not saved: ', error);
      // Its next save would carry it along.
      row.revert(Object.keys(row.getCurrentValues()));
    }
  }
}
