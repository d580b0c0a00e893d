/*
 * Settles cases where a word was taken for an object type but is really a value in a field's list.
 * Both removal functions compare the words for each type with the meanings in those lists, and
 * take the first type that matches out of the answer, which they change in place. The functions at
 * the end collect the names of fields, objects and children, standard and custom ones together.
 */
import type { BotEntities, EntityValue, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { getCustomEntityOS, textsOf } from './entities.ts';
import { matchLOVValue } from './lovs.ts';
import { removeSpecificValueFromResponse } from './pruning.ts';

const { VK_STANDARD_OBJECT_ENTITY } = BotEntity;

interface MentionedObjects {
  readonly answer: IBotResponse;
  readonly entities: BotEntities;
  /** Object types that the utterance names. */
  readonly objects: readonly string[];
  readonly fields: readonly string[];
}

const wordsOf = (entities: BotEntities, object: EntityValue) =>
  getCustomEntityOS(VK_STANDARD_OBJECT_ENTITY, object, entities);

/** Removes an object type that is the value of a field, such as the second one in "leads with status opportunity". */
export async function removeObjectMatchingFieldLov({
  answer,
  entities,
  objects,
  fields,
}: MentionedObjects): Promise<void> {
  // A single type has no other one whose field it could be a value of.
  if (objects.length < 2) return;
  for (const resource of objects) {
    for (const field of fields) {
      for (const other of objects) {
        // In "leads with status opportunity", the list of the leads' status is searched for
        // "opportunity", so that type goes and the leads stay.
        if (other === resource || !(await matchLOVValue(resource, wordsOf(entities, other), field))) continue;
        removeSpecificValueFromResponse(other, answer);
        // Stops after one removal. Otherwise a later pass could also remove the type that the user
        // asks for.
        return;
      }
    }
  }
}

/** Removes an object type that is the value of a child item's field. */
export async function removeObjectMatchingChildFieldLov(
  { answer, entities, objects, fields }: MentionedObjects,
  parentResource: string | undefined,
  child: string | undefined,
): Promise<void> {
  if (!parentResource || !child) return;
  for (const field of fields) {
    for (const object of objects) {
      // The list belongs to the parent, under a path such as "child.field". There is no minimum
      // number of types here, so even the only one can be removed.
      if (!(await matchLOVValue(parentResource, wordsOf(entities, object), `${child}.${field}`))) continue;
      removeSpecificValueFromResponse(object, answer);
      return;
    }
  }
}

export const fieldsOf = (entities: BotEntities): readonly string[] =>
  textsOf(entities, BotEntity.VK_STANDARD_FIELDS, BotEntity.VK_CUSTOM_FIELDS);
export const objectsOf = (entities: BotEntities): readonly string[] =>
  textsOf(entities, VK_STANDARD_OBJECT_ENTITY, BotEntity.VK_CUSTOM_OBJECT_ENTITY);
export const childrenOf = (entities: BotEntities): readonly string[] =>
  textsOf(entities, BotEntity.VK_STANDARD_CHILD, BotEntity.VK_CUSTOM_CHILD);
