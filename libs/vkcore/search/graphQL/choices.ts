import { isSameCode } from '../../data/lov/listItems.ts';
import type { RecordValues } from '../../util/values.ts';
import type { GQLChoice } from './describeJson.ts';
import { GQLTypeDefinition } from './gqlTypeDefinition.ts';

const { LOV_KEY, PARENT_CHOICE_LIST, LOV_CHOICE_MAPPING } = GQLTypeDefinition;

export const toItem = (choice: GQLChoice): RecordValues =>
  typeof choice === 'object' ? choice : { LookupCode: choice, Meaning: choice };

/**
 * The choices of "name" or "child.name". Of a list that depends on another, those that go with `parentValue`, else with
 * that list's first choice. Undefined for a list of one, which is how the service marks those that it does not hold.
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
  const place = parents.findLastIndex((choice) => isSameCode(toItem(choice).LookupCode, parentValue));
  return property[LOV_CHOICE_MAPPING]?.[Math.max(place, 0)]
    ?.map((index) => choices[index])
    .filter((choice) => choice !== undefined);
}
