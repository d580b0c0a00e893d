import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { isCss } from '../style/styleText.ts';

/** Marks what every copy shares: true at the same place as in the option tree. */
export interface NoClonePaths {
  readonly [key: string]: true | NoClonePaths | undefined;
}

type KeyFilter = (key: string) => boolean;

/** An application's row, for one, carries this mark: it is drawn as it is, and never written into. */
function isMarked(value: unknown): boolean {
  return typeof value === 'object' && value !== null && Reflect.get(value, '_plxNoClone') === true;
}

const isGroup = (value: unknown): value is PlainRecord => isPlainRecord(value) && !isMarked(value);

/**
 * Copies records, lists and styles, and turns dates into milliseconds. All else is shared: what an application hands over, such as
 * a converter, an element or a promise, would not work as a copy. So is what lies at a path of `noClone`.
 */
function clone<Tree>(tree: Tree, accepts?: KeyFilter, noClone?: NoClonePaths): Tree;
function clone(tree: unknown, accepts?: KeyFilter, noClone?: NoClonePaths): unknown {
  if (typeof tree !== 'object' || tree === null) return tree;
  if (tree instanceof Date) return tree.getTime();
  if (tree instanceof CSSStyle) return tree.clone();
  if (isMarked(tree)) return tree;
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

/** The target gets copies of all that it takes over. */
function lay(source: object, target: PlainRecord, noClone: NoClonePaths | undefined): void {
  // A row of an application can inherit its fields.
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
    } else if (paths !== true && key !== '_widgetConstructor' && isGroup(value) && isGroup(current)) {
      lay(value, current, paths);
    } else {
      target[key] = paths === true || key === '_widgetConstructor' ? value : clone(value, undefined, paths);
    }
  }
}

/**
 * A new tree: the defaults with the overrides over them. Groups and styles merge, lists replace each other, and a missing value
 * leaves the default. Throws for trees that are marked as not to be copied, where it would have to write into them.
 */
function merge<Options extends object>(
  overrides: object | undefined,
  defaults: Options,
  noClone?: NoClonePaths,
): Options;
function merge<Options extends object>(overrides: Options, defaults: undefined, noClone?: NoClonePaths): Options;
function merge(overrides: object | undefined, defaults: object | undefined, noClone?: NoClonePaths): unknown {
  if (isMarked(defaults)) throw new Error('Do not merge because content will be modified.');
  if (!defaults && isMarked(overrides)) throw new Error('Do not return an uncloned object.');
  const merged = clone(defaults, undefined, noClone);
  if (!isPlainRecord(merged)) return merged ?? clone(overrides, undefined, noClone);
  if (overrides) lay(overrides, merged, noClone);
  return merged;
}

export const JsonUtils = { clone, merge } as const;
