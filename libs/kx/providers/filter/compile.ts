/*
 * Compiles a filter definition, which can be nested, into one function that tests a row.
 * `compileFilter` picks the kind of filter and calls itself for compound and nested ones, handing
 * down the text fields and the collation. The leaves are field matchers, which read a value by its
 * path and pass it to a comparison. A matcher can also return undefined, so callers have to
 * compare its result with true.
 */
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { isRecord } from '../values.ts';
import { type Comparison, comparisonOf, escapePattern, matching } from './comparison.ts';
import type {
  AttributeExpressionFilter,
  AttributeFilter,
  CollationOptions,
  FilterCriterion,
  NestedFilter,
} from './definition.ts';

/** Returns undefined if there was nothing to compare. The row then doesn't satisfy the filter. */
export type Matcher = (row: unknown) => boolean | undefined;

function matchField(path: string, isMatch: Comparison): Matcher {
  // Looks at the values themselves, without going into records below them.
  if (path === '*') return (row) => isRecord(row) && Object.values(row).some(isMatch);
  const steps = path.split('.');
  return (row) => {
    let value = row;
    // A missing step gives undefined instead of ending the test, so that `$ne` and `$pr` can still
    // judge the missing field.
    for (const step of steps) value = isRecord(value) ? value[step] : undefined;
    return isMatch(value);
  };
}

/** Combines matchers. Calls them in order until one returns `stopResult`, and returns the last result. */
function matchInTurn(matchers: readonly Matcher[], stopResult: boolean): Matcher {
  return (row) => {
    // Stays undefined if there are no matchers, which is why an empty `$and` keeps no rows.
    let result: boolean | undefined;
    for (const matches of matchers) {
      result = matches(row);
      if (result === stopResult) return result;
    }
    return result;
  };
}

function matchText(
  text: string,
  attributes: readonly string[] | undefined,
  collation: CollationOptions | undefined,
): Matcher {
  // Escaped, so that the dot in "a.c" doesn't match the "b" in "abc".
  const isMatch = matching(escapePattern(text), collation, true);
  const fields = (attributes ?? ['*']).map((attribute) => matchField(attribute, isMatch));
  return matchInTurn(fields, true);
}

function matchFields({ op, value, collationOptions }: AttributeExpressionFilter): Matcher {
  // Flattens nested records into paths: { owner: { name: 'Ann', age: 5 } } gives matchers for
  // "owner.name" and "owner.age".
  const fieldMatchers = (fields: object, path: string): readonly Matcher[] =>
    Object.entries(fields).flatMap(([name, filterValue]) =>
      isPlainRecord(filterValue)
        ? fieldMatchers(filterValue, `${path}${name}.`)
        : [matchField(`${path}${name}`, comparisonOf(op, filterValue, collationOptions))],
    );
  return matchInTurn(fieldMatchers(value, ''), false);
}

function matchNested({ attribute, criterion }: NestedFilter): Matcher {
  const collation = 'collationOptions' in criterion ? criterion.collationOptions : undefined;
  // The text fields of the outer filter name fields of the outer rows, so they aren't passed on to
  // the records of the list. The collation is passed explicitly because an attribute filter
  // doesn't read its own.
  const matches = compileFilter(criterion, undefined, collation);
  return matchField(attribute, (rows) => Array.isArray(rows) && rows.some((row) => matches(row) === true));
}

function hasAttribute(filter: AttributeFilter | AttributeExpressionFilter): filter is AttributeFilter {
  return filter.attribute !== undefined && filter.value !== undefined;
}

/** An attribute filter uses the collation of the filter that contains it, not its own. */
export function compileFilter(
  criterion: FilterCriterion,
  textAttributes: readonly string[] | undefined,
  collation?: CollationOptions,
): Matcher {
  if (criterion.op === undefined && criterion.text === undefined) return (row) => criterion.filter(row);
  const attributes = textAttributes ?? criterion.textFilterAttributes;
  // Has to come before the switch, where `$exists` with a value is treated as an ordinary
  // comparison.
  if (criterion.op === '$exists' && 'criterion' in criterion) return matchNested(criterion);
  switch (criterion.op) {
    case undefined:
      return matchText(criterion.text, attributes, collation);
    case '$and':
    case '$or': {
      // Passes on the collation of this filter even if it is undefined, so a collation further out
      // doesn't reach filters two levels down.
      const matchers = criterion.criteria.map((each) => compileFilter(each, attributes, criterion.collationOptions));
      return matchInTurn(matchers, criterion.op === '$or');
    }
    default:
      if (hasAttribute(criterion)) {
        return matchField(criterion.attribute, comparisonOf(criterion.op, criterion.value, collation));
      }
      // Also reached by a filter that has an attribute but whose value is undefined.
      if (!isRecord(criterion.value)) throw new Error('attribute cannot be empty');
      return matchFields(criterion);
  }
}
