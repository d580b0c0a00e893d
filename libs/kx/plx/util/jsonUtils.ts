import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { isCss } from '../style/styleText.ts';

/** Marks values that must not be copied, with `true` at their path in the options. */
export interface NoClonePaths {
  readonly [key: string]: true | NoClonePaths | undefined;
}

type KeyFilter = (key: string) => boolean;

/**
 * Whether a value is marked as shared, such as the rows of an application. Shared values are neither copied nor
 * changed.
 */
function isNeverCopied(value: unknown): boolean {
  return typeof value === 'object' && value !== null && Reflect.get(value, '_plxNoClone') === true;
}

const isMergeable = (value: unknown): value is PlainRecord => isPlainRecord(value) && !isNeverCopied(value);

/**
 * Copies records, lists and styles, and converts dates to milliseconds. All other values are shared, because objects
 * from an application, such as converters, elements and promises, wouldn't work as copies. Values at the paths of
 * `noClone` are shared too.
 */
function clone<Tree>(tree: Tree, accepts?: KeyFilter, noClone?: NoClonePaths): Tree;
function clone(tree: unknown, accepts?: KeyFilter, noClone?: NoClonePaths): unknown {
  if (typeof tree !== 'object' || tree === null) return tree;
  if (tree instanceof Date) return tree.getTime();
  if (tree instanceof CSSStyle) return tree.clone();
  if (isNeverCopied(tree)) return tree;
  if (Array.isArray(tree)) return tree.map((item: unknown) => clone(item, accepts, noClone));
  if (!isPlainRecord(tree)) return tree;
  const copy: PlainRecord = {};
  for (const key of Object.keys(tree)) {
    if (accepts && !accepts(key)) continue;
    const value = tree[key];
    if (typeof value !== 'object') {
      copy[key] = value;
      continue;
    }
    const paths = noClone?.[key];
    copy[key] = paths === true || key === '_widgetConstructor' ? value : clone(value, accepts, paths);
  }
  return copy;
}

/** Merges copies of the source's values into the target. */
function mergeInto(source: object, target: PlainRecord, noClone: NoClonePaths | undefined): void {
  // Rows of an application can have inherited fields.
  for (const key in source) {
    const value: unknown = Reflect.get(source, key);
    if (value === undefined || value === null) continue;
    const current = Object.hasOwn(target, key) ? target[key] : undefined;
    if (typeof value !== 'object' && typeof current !== 'object') {
      target[key] = value;
      continue;
    }
    const paths = noClone?.[key];
    if (current instanceof CSSStyle) {
      if (value instanceof CSSStyle) current.merge(value);
      else if (isCss(value)) current.merge(new CSSStyle(value));
    } else if (paths !== true && key !== '_widgetConstructor' && isMergeable(value) && isMergeable(current)) {
      mergeInto(value, current, paths);
    } else {
      target[key] = paths === true || key === '_widgetConstructor' ? value : clone(value, undefined, paths);
    }
  }
}

/**
 * Returns a copy of the defaults with the overrides merged into it. Groups and styles are merged, lists are replaced,
 * and missing values keep the default. Throws if the result would be a value that is marked as shared.
 */
function merge<Options extends object>(
  overrides: object | undefined,
  defaults: Options,
  noClone?: NoClonePaths,
): Options;
function merge<Options extends object>(overrides: Options, defaults: undefined, noClone?: NoClonePaths): Options;
function merge(overrides: object | undefined, defaults: object | undefined, noClone?: NoClonePaths): unknown {
  if (isNeverCopied(defaults)) throw new Error('Do not merge because content will be modified.');
  if (!defaults && isNeverCopied(overrides)) throw new Error('Do not return an uncloned object.');
  const merged = clone(defaults, undefined, noClone);
  if (!isPlainRecord(merged)) return merged ?? clone(overrides, undefined, noClone);
  if (overrides) mergeInto(overrides, merged, noClone);
  return merged;
}

export const JsonUtils = { clone, merge } as const;
