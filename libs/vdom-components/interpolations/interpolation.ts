import { classNames } from '../utils/classNames.ts';
import { type Size, sizeToCSS } from '../utils/size.ts';

/** What props do to an element: classes, and properties of its style by their names in scripts. */
export interface Fragment {
  readonly class?: string;
  readonly [property: string]: unknown;
}

export type Interpolation<Props> = (props: Props) => Fragment;

type Prop<Name extends string, Value> = { readonly [Key in Name]?: Value };

/** Writes the prop into the style property of its name. */
export const styleOf =
  <Name extends string, Value = string>(
    name: Name,
    write: (value: Value) => unknown = (value) => value,
  ): Interpolation<Prop<Name, Value>> =>
  ({ [name]: value }) =>
    value === undefined ? {} : { [name]: write(value) };

export const sizeOf = <Name extends string>(name: Name): Interpolation<Prop<Name, Size>> =>
  styleOf(name, (size) => String(sizeToCSS(size)));

/** Has a class for each value that the prop can take. */
export const classOf =
  <Name extends string, Value extends string>(
    name: Name,
    classes: Readonly<Record<Value, string>>,
  ): Interpolation<Prop<Name, Value>> =>
  ({ [name]: value }) =>
    value !== undefined && Object.hasOwn(classes, value) ? { class: classes[value] } : {};

/** The class for each value, as the style sheets name them. */
export function classTable<Value extends string>(
  prefix: string,
  values: readonly Value[],
): Readonly<Record<Value, string>>;
export function classTable(prefix: string, values: readonly string[]): object {
  return Object.fromEntries(values.map((value) => [value, `${prefix}-${value}`]));
}

const isRecord = (value: unknown): value is Fragment =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function mergeFragments(old: Fragment, added: Fragment): Fragment {
  const merged: Record<string, unknown> = { ...old, ...added };
  if (old.class || added.class) merged.class = classNames([old.class, added.class]);
  for (const [key, value] of Object.entries(added)) {
    const before = old[key];
    if (isRecord(before) && isRecord(value)) merged[key] = mergeFragments(before, value);
  }
  return merged;
}

type TakerOf<Each> = Each extends Interpolation<infer Props> ? (props: Props) => void : never;
/** The props of all the interpolations together. */
type PropsOf<Each> = TakerOf<Each> extends (props: infer Props) => void ? Props : never;

/**
 * One function for all of them. Classes add up, and of two values for one style property the later one wins. Components
 * call this once, when their module loads.
 */
export function mergeInterpolations<Each extends Interpolation<never>>(
  interpolations: readonly Each[],
): Interpolation<PropsOf<Each>>;
export function mergeInterpolations(interpolations: readonly Interpolation<object>[]): Interpolation<object> {
  const all = [...interpolations];
  return (props) => all.reduce<Fragment>((merged, interpolate) => mergeFragments(merged, interpolate(props)), {});
}
