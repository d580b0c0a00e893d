import type {
  ElementExtension,
  ElementMetadata,
  PropertiesMetadata,
  PropertyMetadata,
} from '../../elements/metadata.ts';
import type { WidgetType } from '../elementWidgets.ts';
import type { DefinitionClass } from './definitionBridge.ts';

interface VisibilityExtension extends ElementExtension {
  /** True if the element shows and hides its children itself. They count as hidden until the element is created. */
  readonly _CONTROLS_SUBTREE_HIDDEN?: boolean;
}

/** Extension for elements with a widget. Their properties are the widget's options. */
export interface WidgetExtension extends VisibilityExtension {
  readonly _WIDGET: WidgetType;
  /** Tag of the inner element that the widget is created on, such as "input". */
  readonly _INNER_ELEM?: string;
  /** Attributes that are moved from the custom element to the inner one, whenever the page sets them. */
  readonly _GLOBAL_TRANSFER_ATTRS?: readonly string[];
  /** Additional attributes whose changes are reported to the widget. */
  readonly _WATCHED_ATTRS?: readonly string[];
  /** Names of the widget's options by property, if they differ. */
  readonly _ALIASED_PROPS?: Readonly<Record<string, string>>;
}

/** Extension for elements that store their properties themselves, and let an instance of a class render them. */
export interface DefinitionExtension extends VisibilityExtension {
  readonly _CONSTRUCTOR?: DefinitionClass;
  /** Class whose instances contain the defaults, instead of those that the properties declare. */
  readonly _DEFAULTS?: new () => object;
  /** True if the property `disabled` replaces the attribute, which has its own effects in browsers. */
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
