import { Component, type ComponentChildren } from 'preact';
import type { ElementDeclaration, NameIn } from '../elements/element.ts';
import { tagNameToElementClassName } from '../elements/elementNames.ts';
import type { Properties, Property, ValueOf } from '../elements/property.ts';
import { customElement } from './customElement.ts';
import type { TranslationBundleMap, VComponentClass, VComponentMetadata } from './definition.ts';

type Render<Props extends object> = (props: Props) => ComponentChildren;

/** Registers a component for a declared element. Returns the component, so that other components can render it. */
export function defineComponent<Declared extends ElementDeclaration, Props extends object = PropsOf<Declared>>(
  declaration: Declared,
  component: VComponentClass<Props> | Render<Props>,
  translationBundleMap?: TranslationBundleMap,
): VComponentClass<Props> {
  const { tag, defaults } = declaration;
  const componentClass = isClass(component) ? component : classFor(tag, component);
  Object.assign(componentClass, {
    metadata: componentMetadataOf(declaration),
    defaultProps: defaults,
    ...(translationBundleMap && { translationBundleMap }),
  });
  customElement(tag)(componentClass);
  return componentClass;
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

type ReceivedProps<Own extends Properties> = {
  readonly [Name in keyof Own as Own[Name] extends Property<unknown, { readonly readOnly: true }> ? never : Name]?:
    | ValueOf<Own[Name]>
    | undefined;
};

/** Callbacks with which a component changes properties of its element, such as `onValueChanged`. */
type ChangeCallbacks<Own extends Properties> = {
  readonly [Name in keyof Own as Own[Name] extends Property<unknown, { readonly writeback: true }>
    ? `on${Capitalize<Name & string>}Changed`
    : never]?: (value: ValueOf<Own[Name]>) => void;
};

/**
 * Dispatches an event. Returns a promise if the event is cancelable. This is declared as a method, so that other
 * components can pass functions that expect a specific type of detail.
 */
interface Action {
  dispatch(detail?: object): unknown;
}

/** For example, `onKxSelect` for the event "kxSelect". */
type EventCallbacks<Events> = {
  readonly [Name in NameIn<Events> as `on${Capitalize<Name>}`]?: Action['dispatch'];
};

/** Slots whose metadata has `data` are templates: functions that return the content to render. */
type SlotProps<Slots> = {
  readonly [Name in NameIn<Slots> as Name extends '' ? 'children' : Name]?: Name extends keyof Slots
    ? Slots[Name] extends { readonly data: infer Data }
      ? (data: { readonly [Member in keyof Data]: unknown }) => ComponentChildren
      : ComponentChildren
    : ComponentChildren;
};

/** Properties of components that have these declarations in common. */
export type PropsIn<Own extends Properties, Events = readonly [], Slots = readonly []> = ReceivedProps<Own> &
  ChangeCallbacks<Own> &
  EventCallbacks<Events> &
  SlotProps<Slots>;

/** Properties that the component of a declared element receives. */
export type PropsOf<Declared> =
  Declared extends ElementDeclaration<infer Own, unknown, infer Events, infer Slots>
    ? PropsIn<Own, Events, Slots>
    : never;
