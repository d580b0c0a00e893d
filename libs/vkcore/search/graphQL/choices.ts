import { isSameCode } from '../../data/lov/listItems.ts';
import type { RecordValues } from '../../util/values.ts';
import type { GQLChoice } from './describeJson.ts';
import { GQLTypeDefinition } from './gqlTypeDefinition.ts';

const { LOV_KEY, PARENT_CHOICE_LIST, LOV_CHOICE_MAPPING } = GQLTypeDefinition;

export const toItem = (choice: GQLChoice): RecordValues =>
  typeof choice === 'object' ? choice : { LookupCode: choice, Meaning: choice };

/**
 * Returns the choices of "name" or "child.name". If the list depends on a parent list, returns the choices for
 * `parentValue`, or for the parent's first choice if the parent doesn't have that value. Undefined for a list with only
 * one choice, which is how the service marks lists that it doesn't store.
 */
export function findChoices(
  type: GQLTypeDefinition,
  path: string,
  parentValue?: unknown,
): readonly GQLChoice[] | undefined {
  const dot = path.indexOf('.');
  const siblings = dot > 0 ? type.getProperty(path.slice(0, dot))?.items?.properties : type.getProperties();
  const property = siblings?.[dot > 0 ? path.slice(dot + 1) : path];
  const choices = property?.[LOV_KEY];
  if (!choices || choices.length < 2) return undefined;
  const parent = property[PARENT_CHOICE_LIST];
  if (!parent) return choices;
  const parents = siblings?.[parent]?.[LOV_KEY] ?? [];
  const position = parents.findLastIndex((choice) => isSameCode(toItem(choice).LookupCode, parentValue));
  return property[LOV_CHOICE_MAPPING]?.[Math.max(position, 0)]
    ?.map((index) => choices[index])
    .filter((choice) => choice !== undefined);
}
