import { classNames } from '../utils/classNames.ts';
import { type Size, sizeToCSS } from '../utils/size.ts';

/** The effect of props on an element: classes, and style properties by their names in JavaScript. */
export interface Fragment {
  readonly class?: string;
  readonly [property: string]: unknown;
}

export type Interpolation<Props> = (props: Props) => Fragment;

type Prop<Name extends string, Value> = { readonly [Key in Name]?: Value };

/** Creates an interpolation that copies a prop to the style property of the same name. */
export const styleOf =
  <Name extends string, Value = string>(
    name: Name,
    write: (value: Value) => unknown = (value) => value,
  ): Interpolation<Prop<Name, Value>> =>
  ({ [name]: value }) =>
    value === undefined ? {} : { [name]: write(value) };

export const sizeOf = <Name extends string>(name: Name): Interpolation<Prop<Name, Size>> =>
  styleOf(name, (size) => String(sizeToCSS(size)));

/** Creates an interpolation that adds the class for the value of a prop. */
export const classOf =
  <Name extends string, Value extends string>(
    name: Name,
    classes: Readonly<Record<Value, string>>,
  ): Interpolation<Prop<Name, Value>> =>
  ({ [name]: value }) =>
    value !== undefined && Object.hasOwn(classes, value) ? { class: classes[value] } : {};

/** Returns the class for each value, as named in the style sheets. */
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
    const oldValue = old[key];
    if (isRecord(oldValue) && isRecord(value)) merged[key] = mergeFragments(oldValue, value);
  }
  return merged;
}

/**
 * Function that takes the props of an interpolation. From a union of such functions, TypeScript infers all of their
 * props together. From a union of the props, it would infer only a choice between them.
 */
type TakerOf<Each> = Each extends Interpolation<infer Props> ? (props: Props) => void : never;
/** Combined props of all interpolations. */
type PropsOf<Each> = TakerOf<Each> extends (props: infer Props) => void ? Props : never;

/**
 * Combines interpolations into one. Classes are joined. If a style property is set twice, the later value wins. Call
 * this once, when the module of a component loads.
 */
export function mergeInterpolations<Each extends Interpolation<never>>(
  interpolations: readonly Each[],
): Interpolation<PropsOf<Each>>;
export function mergeInterpolations(interpolations: readonly Interpolation<object>[]): Interpolation<object> {
  const all = [...interpolations];
  return (props) => all.reduce<Fragment>((merged, interpolate) => mergeFragments(merged, interpolate(props)), {});
}
