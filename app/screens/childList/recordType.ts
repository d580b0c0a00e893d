import type { ContextualAction } from '../../layout/contextualAction.ts';
import {
  getEntityDetails,
  getLayout,
  getSortAttributes,
  getTypeDefinition,
  ViewTypes,
} from '../../layout/viewConstructor.ts';
import { ListSort } from '../../records/list/listSort.ts';
import type { ItemTemplate } from '../../templates/templateItem.ts';
import type { EntityDetails } from '../../userAccess/entityDetails.ts';

/** Properties of a record type that lists need. */
export interface RecordType {
  readonly objectName: string;
  /** The type that has the lists of values and the sort attributes. Usually the same as `objectName`. */
  readonly lovObjectName: string;
  readonly entity: EntityDetails;
  readonly template: ItemTemplate;
  readonly choices: ListSort;
  /** Actions of the cards. Creating a record is an action of the whole list. */
  readonly actions: readonly ContextualAction[];
  readonly canCreate: boolean;
}

export async function findRecordType(objectName: string): Promise<RecordType> {
  const lovObjectName = objectName === 'callsToLog' ? 'appointments' : objectName;
  const [entity, [template]] = await Promise.all([getEntityDetails(objectName), getLayout(objectName, ViewTypes.LIST)]);
  if (template?.kind !== 'card' && template?.kind !== 'collection') throw new Error('The layout has no card');
  const [type, sortAttributes] = await Promise.all([
    getTypeDefinition(lovObjectName),
    getSortAttributes(lovObjectName, template.fields ?? []),
  ]);
  const layoutActions = template.contextualActions ?? [];
  return {
    objectName,
    lovObjectName,
    entity,
    template,
    choices: new ListSort(type, sortAttributes),
    actions: layoutActions.filter(({ name }) => name !== 'create'),
    canCreate: entity.createAccess === true && layoutActions.some(({ name }) => name === 'create'),
  };
}
