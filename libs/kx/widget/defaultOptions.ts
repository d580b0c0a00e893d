import { isPlainRecord } from '../kernel/plainRecord.ts';
import type { PropertyContext } from './propertyContext.ts';

/** A default that depends on the position of a widget in the page. Created by `createDynamicPropertyGetter`. */
export class DynamicDefault {
  constructor(readonly getCallback: (context: PropertyContext) => unknown) {}
}

type DefaultValues = Record<string, unknown[]>;

/** Values for each option in the order in which they were added, by widget name. "default" applies to all widgets. */
const registry = new Map<string, DefaultValues>();

export function createDynamicPropertyGetter(callback: (context: PropertyContext) => unknown): DynamicDefault {
  return new DynamicDefault(callback);
}

/**
 * Sets new defaults for options, by widget name or for all widgets under "default". Later calls take precedence.
 * Returns a function that removes these defaults.
 */
export function setDefaultOptions(defaults: Readonly<Record<string, Readonly<Record<string, unknown>>>>): () => void {
  const removers: (() => void)[] = [];
  for (const [widgetName, options] of Object.entries(defaults)) {
    if (!isPlainRecord(options)) throw new Error('Invalid default options');
    const widgetDefaults = registry.get(widgetName) ?? {};
    registry.set(widgetName, widgetDefaults);
    for (const [name, value] of Object.entries(options)) {
      const values = widgetDefaults[name] ?? [];
      widgetDefaults[name] = values;
      values.push(value);
      removers.push(() => values.splice(values.lastIndexOf(value), 1));
    }
  }
  return () => {
    for (const remove of removers.splice(0)) remove();
  };
}

export function getDefaultOptions(): Readonly<Record<string, Readonly<DefaultValues>>> {
  return Object.fromEntries(registry);
}

/**
 * Returns the defaults for each option of a widget, in ascending order of precedence. `widgetNames` begins with the
 * name of the widget's class, followed by those of its base classes.
 */
export function __getDefaultOptions(widgetNames: readonly string[]): ReadonlyMap<string, readonly unknown[]> {
  const valuesByOption = new Map<string, unknown[]>();
  for (const widgetName of widgetNames.toReversed()) {
    for (const [name, values] of Object.entries(registry.get(widgetName) ?? {})) {
      valuesByOption.set(name, [...(valuesByOption.get(name) ?? []), ...values]);
    }
  }
  return valuesByOption;
}
