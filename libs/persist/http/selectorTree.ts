import { isObject } from '../store/paths.ts';
import type { Selector } from '../store/selectors.ts';

/** A condition for stored values, which can be translated to another query language. */
export interface OperationTree {
  readonly op?: string;
  readonly attribute?: string;
  readonly value?: unknown;
}

const VALUE = 'value.';

export function selectorToOperationTree(selector: Selector | undefined): OperationTree | null {
  if (!selector) return null;
  let tree: OperationTree = {};
  for (const [name, value] of Object.entries(selector)) {
    if (name.startsWith(VALUE)) {
      const [op, operand] = (isObject(value) && Object.entries(value)[0]) || ['$eq', value];
      tree = { op, attribute: name.slice(VALUE.length), value: operand };
    } else if ((name === '$and' || name === '$or') && Array.isArray(value)) {
      tree = { op: name, value: value.map(selectorToOperationTree) };
    }
  }
  return tree;
}
