import type { ElementDeclaration, NameIn, RequiredMethods } from '../../elements/element.ts';
import type { Properties, Property, ValueOf } from '../../elements/property.ts';
import type { BaseComponent } from '../baseComponent.ts';
import type { WidgetType } from '../elementWidgets.ts';
import type { WidgetCallback } from '../events.ts';
import type { BaseOptions } from '../optionOwner.ts';
import { register } from './customElementBridge.ts';

/**
 * Registers a declared element and its widget. `getInnerTag` returns the tag of the widget's inner element, and is only
 * needed if the tag depends on the custom element.
 */
export function defineWidget<Own extends Properties, Methods, Events, Slots>(
  { tag, metadata }: ElementDeclaration<Own, Methods, Events, Slots>,
  widget: WidgetType<BaseComponent & RequiredMethods<Methods>>,
  getInnerTag?: (element: HTMLElement) => string,
): void {
  const aliases = Object.entries(metadata.properties ?? {}).flatMap(([name, { extension }]) =>
    extension?._OPTION ? [[name, extension._OPTION]] : [],
  );
  const extension = { ...metadata.extension, _WIDGET: widget, _ALIASED_PROPS: Object.fromEntries(aliases) };
  register(tag, {
    metadata: { ...metadata, extension },
    ...(getInnerTag && { innerDomFunction: getInnerTag }),
  });
}

type OptionName<Name, Declared> =
  Declared extends Property<unknown, { readonly inner: true }>
    ? never
    : Declared extends Property<unknown, { readonly option: infer Option extends string }>
      ? Option
      : Name;

/** Options derived from some properties. For base classes that have no element of their own. */
export type OptionsIn<Own extends Properties> = BaseOptions & {
  [Name in keyof Own as OptionName<Name, Own[Name]>]?: ValueOf<Own[Name]> | null;
};

/** Callback options for events, such as `beforeOpen` for "kxBeforeOpen". */
type Callbacks<Name extends string> = {
  [Event in Name as Event extends `kx${infer Type}` ? Uncapitalize<Type> : never]?: WidgetCallback | null;
};

/** Options of the widget behind an element. */
export type OptionsOf<Declared> =
  Declared extends ElementDeclaration<infer Own, unknown, infer Events>
    ? OptionsIn<Own> & Callbacks<NameIn<Events>>
    : never;
