import { type ActionId, actionDefinitions } from '../actions.ts';
import type { ObjectType, Relation } from './objectType.ts';
import type { KeyPair } from './resource.ts';

const isManyToOne = ({ type }: Relation) => type === 'm21';

/**
 * Returns the attributes that a new record copies from the record for which it's created: the key that connects them,
 * and the records to which both types can refer. For example, a task for a deal also belongs to the deal's account.
 */
export function getCopiedAttributes(source: ObjectType, target: ObjectType | undefined): readonly KeyPair[] {
  const link = source.related.find(({ name, type }) => name === target?.name && type === '12m');
  if (!link || !target) return [];
  const shared = source.related.filter(isManyToOne).flatMap((ownRelation) => {
    const targetRelation = target.related.find(
      (relation) =>
        isManyToOne(relation) && relation.name === ownRelation.name && relation.sourceKey !== link.targetKey,
    );
    if (!targetRelation) return [];
    const key = { sourceKey: ownRelation.sourceKey, targetKey: targetRelation.sourceKey };
    return ownRelation.title && targetRelation.title
      ? [key, { sourceKey: ownRelation.title[0], targetKey: targetRelation.title[0] }]
      : [key];
  });
  return [{ sourceKey: link.sourceKey, targetKey: link.targetKey }, ...shared];
}

const definitionOf = (id: string) => actionDefinitions.find((action) => action.id === id);

/** Returns the type of the related record that an action creates. Undefined for all other actions. */
function findTarget(type: ObjectType, id: string): string | undefined {
  const definition = definitionOf(id);
  const target = definition?.value === 'CREATE' ? definition.context?.target.name : undefined;
  return type.related.find((relation) => relation.name === target && relation.type === '12m')?.name;
}

/**
 * Returns the ID of a type's action. Actions that create a related record have a different ID for each type, because
 * the copied attributes differ.
 */
export const actionIdFor = (type: ObjectType, id: ActionId): string =>
  findTarget(type, id) ? `${id}For${type.id}` : id;

export const creationsOf = (types: readonly ObjectType[]) =>
  types.flatMap((type) =>
    type.actions.flatMap((id) => {
      const definition = definitionOf(id);
      const target = findTarget(type, id);
      if (!definition || !target) return [];
      const fieldMapping = getCopiedAttributes(
        type,
        types.find(({ name }) => name === target),
      );
      return [{ ...definition, id: actionIdFor(type, id), context: { target: { name: target }, fieldMapping } }];
    }),
  );
