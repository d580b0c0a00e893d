import type {
  ElementExtension,
  ElementMetadata,
  PropertiesMetadata,
  PropertyMetadata,
} from '../../elements/metadata.ts';
import type { WidgetType } from '../elementWidgets.ts';
import type { DefinitionClass } from './definitionBridge.ts';

interface VisibilityExtension extends ElementExtension {
  /** The element shows and hides its children by itself; until it is created, they count as hidden. */
  readonly _CONTROLS_SUBTREE_HIDDEN?: boolean;
}

/** An element behind which a widget stands. Its properties are the widget's options. */
export interface WidgetExtension extends VisibilityExtension {
  readonly _WIDGET: WidgetType;
  /** Tag of an element inside the custom one that the widget stands on, such as "input". */
  readonly _INNER_ELEM?: string;
  /** Attributes that move from the custom element to the inner one, whenever the page sets them. */
  readonly _GLOBAL_TRANSFER_ATTRS?: readonly string[];
  /** Further attributes whose changes the widget is told of. */
  readonly _WATCHED_ATTRS?: readonly string[];
  /** By property of the element, the option of the widget that has another name. */
  readonly _ALIASED_PROPS?: Readonly<Record<string, string>>;
}

/** An element that keeps its properties itself and has them drawn by an instance of a class. */
export interface DefinitionExtension extends VisibilityExtension {
  readonly _CONSTRUCTOR?: DefinitionClass;
  /** A class whose instances carry the defaults, in place of those that the properties declare. */
  readonly _DEFAULTS?: new () => object;
  /** The property `disabled` takes over the attribute, to which browsers give an effect of their own. */
  readonly _SHOULD_REMOVE_DISABLED?: boolean;
}

export type WidgetPropertyMetadata = PropertyMetadata;

export interface WidgetElementMetadata extends ElementMetadata {
  readonly extension: WidgetExtension;
}

export interface DefinitionElementMetadata extends ElementMetadata {
  readonly properties?: PropertiesMetadata;
  readonly extension?: DefinitionExtension;
}
