import { deepFreeze } from '../kernel/metadata/deepFreeze.ts';
import { isPlainRecord, type PlainRecord } from '../kernel/plainRecord.ts';
import { mergeLayers } from './options/layers.ts';

/** Static members of widget classes. Each class defines only its additions to its base class. */
export interface WidgetClass {
  readonly widgetName: string;
  readonly defaults: object;
}

const defaults = new WeakMap<object, PlainRecord>();
const names = new WeakMap<object, readonly string[]>();

/** Returns a class and its base classes, beginning with the class itself. */
function hierarchyOf(type: WidgetClass): readonly WidgetClass[] {
  const base: unknown = Object.getPrototypeOf(type);
  return isWidgetClass(base) ? [type, ...hierarchyOf(base)] : [type];
}

export function isWidgetClass(value: unknown): value is WidgetClass {
  return typeof value === 'function' && 'widgetName' in value && 'defaults' in value;
}

/** Returns the names of a class and its base classes, beginning with the class itself. */
export function widgetNamesOf(type: WidgetClass): readonly string[] {
  let found = names.get(type);
  if (!found) {
    const named = hierarchyOf(type).filter((each) => Object.hasOwn(each, 'widgetName'));
    found = named.map(({ widgetName }) => widgetName);
    names.set(type, found);
  }
  return found;
}

/** Returns the default options of a class. All its widgets share them. */
export function defaultsOf(type: WidgetClass): PlainRecord {
  let found = defaults.get(type);
  if (!found) {
    const merged = deepFreeze(
      mergeLayers(
        hierarchyOf(type)
          .toReversed()
          .map((each) => each.defaults),
      ),
    );
    found = isPlainRecord(merged) ? merged : {};
    defaults.set(type, found);
  }
  return found;
}
