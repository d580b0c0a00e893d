import type { ComponentClass } from 'preact';
import type { TranslationBundle } from 'vdom-components';
import type { ElementExtension, ElementMetadata } from '../elements/metadata.ts';

export interface VComponentMetadata extends ElementMetadata {
  readonly extension?: VComponentExtension;
}

export interface VComponentExtension extends ElementExtension {
  /** Properties that the component changes itself, with a callback such as `onValueChanged`. */
  readonly _WRITEBACK_PROPS?: readonly string[];
  /** Properties that the component only reports, and never receives. */
  readonly _READ_ONLY_PROPS?: readonly string[];
  /** Global properties, such as "title", whose values the component receives. */
  readonly _OBSERVED_GLOBAL_PROPS?: readonly string[];
  readonly _DYNAMIC_SLOT?: DynamicSlot;
}

/** Property that receives the content of all slots without metadata. */
export interface DynamicSlot {
  readonly prop: string;
  readonly isTemplate?: boolean;
}

/** Loads the texts for a locale, by the ID of their bundle. Without a locale, loads the default texts. */
export type TranslationBundleMap = Readonly<Record<string, (locale: string | null) => Promise<TranslationBundle>>>;

/** Static fields that a component can define. */
export interface VComponentStatics<Props extends object> {
  readonly metadata?: VComponentMetadata;
  readonly defaultProps?: Partial<Props>;
  readonly translationBundleMap?: TranslationBundleMap;
}

export type VComponentClass<Props extends object> = ComponentClass<Props> & VComponentStatics<Props>;

/** Shared by all elements with the same tag. */
export interface VComponentDescription {
  readonly tag: string;
  readonly metadata: VComponentMetadata;
  readonly translationBundleMap: TranslationBundleMap | undefined;
  /** Global properties that the component receives, by attribute name. */
  readonly globalProperties: ReadonlyMap<string, string>;
}

export interface VComponentDefinition<Props extends object> extends VComponentDescription {
  readonly component: VComponentClass<Props>;
}
