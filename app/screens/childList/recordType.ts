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

/** How lists show the records of one type. */
export interface RecordType {
  readonly objectName: string;
  /** The type that has their lists of values and their orders, where that is another. */
  readonly lovObjectName: string;
  readonly entity: EntityDetails;
  readonly template: ItemTemplate;
  readonly choices: ListSort;
  /** What cards offer. To create another record is for the whole list. */
  readonly actions: readonly ContextualAction[];
  readonly canCreate: boolean;
}

export async function findRecordType(objectName: string): Promise<RecordType> {
  const lovObjectName = objectName === 'callsToLog' ? 'appointments' : objectName;
  const [entity, [template]] = await Promise.all([getEntityDetails(objectName), getLayout(objectName, ViewTypes.LIST)]);
  if (template?.kind !== 'card' && template?.kind !== 'collection') throw new Error('Its layout has no card');
  const [type, sortAttributes] = await Promise.all([
    getTypeDefinition(lovObjectName),
    getSortAttributes(lovObjectName, template.fields ?? []),
  ]);
  const offered = template.contextualActions ?? [];
  return {
    objectName,
    lovObjectName,
    entity,
    template,
    choices: new ListSort(type, sortAttributes),
    actions: offered.filter(({ name }) => name !== 'create'),
    canCreate: entity.createAccess === true && offered.some(({ name }) => name === 'create'),
  };
}
