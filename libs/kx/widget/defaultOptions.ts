import { isPlainRecord } from '../kernel/plainRecord.ts';
import type { PropertyContext } from './propertyContext.ts';

/** A default that depends on where a widget stands. Made by `createDynamicPropertyGetter`. */
export class DynamicDefault {
  constructor(readonly getCallback: (context: PropertyContext) => unknown) {}
}

type DefaultValues = Record<string, unknown[]>;

/** By the name of a widget type, "default" for all, the values of each option in the order in which they came. */
const registry = new Map<string, DefaultValues>();

export function createDynamicPropertyGetter(callback: (context: PropertyContext) => unknown): DynamicDefault {
  return new DynamicDefault(callback);
}

/**
 * Gives widgets other defaults than their types have: by type, "default" for all, and by option. Later ones win. Returns
 * what takes them back.
 */
export function setDefaultOptions(defaults: Readonly<Record<string, Readonly<Record<string, unknown>>>>): () => void {
  const added: (() => void)[] = [];
  for (const [widgetName, options] of Object.entries(defaults)) {
    if (!isPlainRecord(options)) throw new Error('Invalid default options');
    const known = registry.get(widgetName) ?? {};
    registry.set(widgetName, known);
    for (const [name, value] of Object.entries(options)) {
      const values = known[name] ?? [];
      known[name] = values;
      values.push(value);
      added.push(() => values.splice(values.lastIndexOf(value), 1));
    }
  }
  return () => {
    for (const remove of added.splice(0)) remove();
  };
}

export function getDefaultOptions(): Readonly<Record<string, Readonly<DefaultValues>>> {
  return Object.fromEntries(registry);
}

/** The values of each option for a widget whose type has these names, its own first. The weakest value comes first. */
export function __getDefaultOptions(widgetNames: readonly string[]): ReadonlyMap<string, readonly unknown[]> {
  const found = new Map<string, unknown[]>();
  for (const widgetName of widgetNames.toReversed()) {
    for (const [name, values] of Object.entries(registry.get(widgetName) ?? {})) {
      found.set(name, [...(found.get(name) ?? []), ...values]);
    }
  }
  return found;
}
