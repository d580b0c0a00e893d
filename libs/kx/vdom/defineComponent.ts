import { Component, type ComponentChildren } from 'preact';
import type { ElementDeclaration, NameIn } from '../elements/element.ts';
import { tagNameToElementClassName } from '../elements/elementNames.ts';
import type { Properties, Property, ValueOf } from '../elements/property.ts';
import { customElement } from './customElement.ts';
import type { TranslationBundleMap, VComponentClass, VComponentMetadata } from './definition.ts';

type Render<Props extends object> = (props: Props) => ComponentChildren;

/** Makes a declared element of a component, and returns the component for use in the trees of others. */
export function defineComponent<Declared extends ElementDeclaration, Props extends object = PropsOf<Declared>>(
  declaration: Declared,
  component: VComponentClass<Props> | Render<Props>,
  translationBundleMap?: TranslationBundleMap,
): VComponentClass<Props> {
  const { tag, defaults } = declaration;
  const made = isClass(component) ? component : classFor(tag, component);
  Object.assign(made, {
    metadata: componentMetadataOf(declaration),
    defaultProps: defaults,
    ...(translationBundleMap && { translationBundleMap }),
  });
  customElement(tag)(made);
  return made;
}

function isClass<Props extends object>(
  component: VComponentClass<Props> | Render<Props>,
): component is VComponentClass<Props> {
  return component.prototype instanceof Component;
}

function classFor<Props extends object>(tag: string, render: Render<Props>): VComponentClass<Props> {
  return class extends Component<Props> {
    static override readonly displayName = tagNameToElementClassName(tag);

    override render(): ComponentChildren {
      return render(this.props);
    }
  };
}

function componentMetadataOf({ metadata }: ElementDeclaration): VComponentMetadata {
  const properties = Object.entries(metadata.properties ?? {});
  const namesOf = (trait: 'writeback' | 'readOnly') =>
    properties.filter(([, property]) => property[trait]).map(([name]) => name);
  const extension = { _WRITEBACK_PROPS: namesOf('writeback'), _READ_ONLY_PROPS: namesOf('readOnly') };
  return { ...metadata, extension: { ...metadata.extension, ...extension } };
}

type Received<Own extends Properties> = {
  readonly [Name in keyof Own as Own[Name] extends Property<unknown, { readonly readOnly: true }> ? never : Name]?:
    | ValueOf<Own[Name]>
    | undefined;
};

/** `onValueChanged`, by which a component changes a property of its element. */
type Changes<Own extends Properties> = {
  readonly [Name in keyof Own as Own[Name] extends Property<unknown, { readonly writeback: true }>
    ? `on${Capitalize<Name & string>}Changed`
    : never]?: (value: ValueOf<Own[Name]>) => void;
};

/**
 * Tells of an event, and returns a promise for one that can be cancelled. Written as a method, so that other components
 * can hand in functions that expect a certain detail.
 */
interface Action {
  tell(detail?: object): unknown;
}

/** `onKxSelect` for the event "kxSelect". */
type Actions<Events> = {
  readonly [Name in NameIn<Events> as `on${Capitalize<Name>}`]?: Action['tell'];
};

/** Templates, of which the metadata names the data, are functions that return what to render. */
type Contents<Slots> = {
  readonly [Name in NameIn<Slots> as Name extends '' ? 'children' : Name]?: Name extends keyof Slots
    ? Slots[Name] extends { readonly data: infer Data }
      ? (data: { readonly [Member in keyof Data]: unknown }) => ComponentChildren
      : ComponentChildren
    : ComponentChildren;
};

/** What components get that have these properties in common. */
export type PropsIn<Own extends Properties, Events = readonly [], Slots = readonly []> = Received<Own> &
  Changes<Own> &
  Actions<Events> &
  Contents<Slots>;

/** What the component behind an element gets. */
export type PropsOf<Declared> =
  Declared extends ElementDeclaration<infer Own, unknown, infer Events, infer Slots>
    ? PropsIn<Own, Events, Slots>
    : never;
