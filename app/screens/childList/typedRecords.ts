/*
 * Puts together what a list screen needs for one visit: the records, the card actions that work on
 * them, the entity and whether a record can be created. The records and the actions share one
 * state ID, and both end with the visit.
 */
import { observable } from 'kxs/kxobservable';
import { actions, state } from 'vkcore';
import { CardActions } from '../../recordActions/cardActions.ts';
import { type ListOptions, RecordList } from '../../records/list/recordList.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { RecordType } from './recordType.ts';

/**
 * Creates the record list and the card actions for lists that don't belong to a single record. The store contains their
 * records under the visit's `stateId`.
 */
export function listTypedRecords(
  visit: ScreenVisit,
  type: RecordType,
  plan: Pick<ListOptions, 'arrange' | 'onAnswer'> = {},
) {
  const { stateId } = visit;
  const { objectName, lovObjectName, template, entity } = type;
  const records = new RecordList({ stateId, objectName, lovObjectName, template, actions: type.actions, ...plan });
  const storeLocation = { objectName, type: 'list' };
  const cardActions = new CardActions(
    {
      stateId,
      objectName,
      records,
      storeType: 'list',
      // Removes the row by identity, so another row object with equal values stays in the list.
      // The location must match the one that the list's records are stored under.
      hideRecord: (row) =>
        void state.store.dispatch(
          actions.changeShownRows(stateId, storeLocation, (rows) => rows.filter((other) => other !== row)),
        ),
    },
    entity.labelSingular,
    Constants.CHILD_LIST_ITEM_ACTION,
  );
  visit.onEnd(
    () => cardActions.end(),
    () => records.end(),
  );
  return { entity, records, actions: cardActions, canCreate: observable(type.canCreate) };
}
