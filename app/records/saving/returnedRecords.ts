import { actions, log, type model, state, util } from 'vkcore';
import { HandOver } from '../../navigation/handOver.ts';
import type { FieldPair, RelatedObject, RelationProps } from '../../shell/navigationParameters.ts';
import { itemsOf } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';

/** Purpose of a picker: the field or the relation that gets the picked records. */
export interface PickedFor extends RelationProps {
  /**
   * "single" fills fields of the record itself. Otherwise, the picked records are added to its child items or related
   * records.
   */
  readonly mode?: string;
}

/**
 * Record of a screen that waits while the user is on another one, such as a picker. Like the next two values, it's
 * stored under the state ID of the waiting screen.
 */
export const parkedRow = new HandOver<model.Row>(Constants.CURRENT_ROW);
export const pickedRows = new HandOver<readonly model.Row[]>(Constants.PICKER_SELECTED_ITEM);
export const pickedFor = new HandOver<PickedFor>(Constants.PICKER_FIELD_PROPERTIES);

/** Last saved record. The parked record gets a link to it, if it's waiting for one. */
export const createdPartner = new HandOver<model.Row>(Constants.M2M_CREATED_ITEM);
/**
 * Child collection whose items contain the links, and its relation. They're stored under the state ID of the waiting
 * screen, because the user can pick other records for the new one before saving it.
 */
export const joiningName = new HandOver<string>(Constants.M2M_INTERSECTION_NAME);
export const joiningProps = new HandOver<RelationProps>(Constants.M2M_INTERSECTION_PROPERTIES);

/** Call this before the user creates a record that a child collection links to the parked one. */
export function expectPartner(stateId: string, { name, props = {} }: RelatedObject): void {
  joiningProps.put(props, stateId);
  joiningName.put(name, stateId);
  // Discards a record that was saved earlier. Otherwise it would be linked if the user goes back without saving.
  createdPartner.take();
}

function addItem(row: model.Row, childName: string, partner: model.Row, mapping: readonly FieldPair[]): void {
  const item = row.getChildRow(childName, row.addNewChildRow(childName)) ?? {};
  for (const { sourceKey, targetKey } of mapping) item[sourceKey] = partner.get(targetKey);
}

/** Whether the record already has the partner, which may be an existing record that the user has chosen as a duplicate. */
const isLinked = (row: model.Row, childName: string, partner: model.Row, [link]: readonly FieldPair[]): boolean =>
  link !== undefined &&
  itemsOf(row.currentValues, childName).some((item) =>
    util.isSameKey(item[link.sourceKey], partner.get(link.targetKey)),
  );

/**
 * Adds the picked records to a record, or fills fields with the values of a single picked record. Returns the picked
 * records that now refer to the record. They have to be saved too.
 */
export function applyPickedRows(
  row: model.Row,
  picked: readonly model.Row[],
  { mode = 'multi', fieldMapping = [], childName }: PickedFor,
  targetValues = row.currentValues,
): readonly model.Row[] {
  const [first] = picked;
  if (mode === 'single') {
    for (const { sourceKey, targetKey } of fieldMapping) targetValues[sourceKey] = first?.get(targetKey);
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

/** Result for a screen to which the user returns. */
export interface ReturnedRecord {
  readonly row: model.Row;
  /** Picked records that now refer to the row. */
  readonly linked: readonly model.Row[];
  /** Names of the fields that were filled by picking a single record. */
  readonly filledFields: readonly string[];
}

/** Returns the parked record, with the records that were picked or created for it in the meantime. */
export function receiveReturnedRecord(
  stateId: string,
  findTargetValues = (row: model.Row): model.Row['currentValues'] | undefined => row.currentValues,
): ReturnedRecord | undefined {
  const row = parkedRow.take(stateId);
  if (!row) return undefined;
  const [picked = [], purpose = {}] = [pickedRows.take(stateId), pickedFor.take(stateId)];
  const linked = picked.length > 0 ? applyPickedRows(row, picked, purpose, findTargetValues(row)) : [];
  const { fieldMapping = [], targetEntity } = joiningProps.take(stateId) ?? {};
  const childName = joiningName.take(stateId);
  const partner = childName ? createdPartner.take() : undefined;
  // Every form stores its saved record, even if no other screen needs it. So this only uses a record of the expected
  // type.
  if (
    partner &&
    childName &&
    partner._getResourceName() === targetEntity &&
    !isLinked(row, childName, partner, fieldMapping)
  )
    addItem(row, childName, partner, fieldMapping);
  const isFilled = picked.length > 0 && purpose.mode === 'single';
  return { row, linked, filledFields: isFilled ? (purpose.fieldMapping ?? []).map(({ sourceKey }) => sourceKey) : [] };
}

/**
 * Returns the records to save, in this order: the picked records that now refer to the parked one, and the parked one.
 */
export function receiveReturnedRecords(stateId: string): readonly model.Row[] {
  const returned = receiveReturnedRecord(stateId);
  return returned ? [...returned.linked, returned.row] : [];
}

/**
 * Saves the records one after another, because each may refer to the previous one. If that fails, the user is informed.
 */
export async function saveReturnedRecords(stateId: string, returned: readonly model.Row[]): Promise<void> {
  for (const row of returned) {
    try {
      await state.store.dispatch(actions.commitRow(`${stateId}-commit`, { objectName: row._getResourceName() }, row));
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to save a record after picking others for it: ', error);
      // Otherwise the next save of this record would include the failed change.
      row.revert(Object.keys(row.currentValues));
    }
  }
}
