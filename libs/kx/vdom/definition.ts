import type { ComponentClass } from 'preact';
import type { TranslationBundle } from 'vdom-components';
import type { ElementExtension, ElementMetadata } from '../elements/metadata.ts';

export interface VComponentMetadata extends ElementMetadata {
  readonly extension?: VComponentExtension;
}

export interface VComponentExtension extends ElementExtension {
  /** Properties that the component changes by itself, through a callback such as `onValueChanged`. */
  readonly _WRITEBACK_PROPS?: readonly string[];
  /** Properties that the component only tells, and so never receives. */
  readonly _READ_ONLY_PROPS?: readonly string[];
  /** Attributes that every element has and of which the component gets the value. */
  readonly _OBSERVED_GLOBAL_PROPS?: readonly string[];
  readonly _DYNAMIC_SLOT?: DynamicSlot;
}

/** One property for all slots that the metadata does not name. */
export interface DynamicSlot {
  readonly prop: string;
  readonly isTemplate?: boolean;
}

/** Loads the texts for a locale by the id of their bundle; without a locale, those for everybody. */
export type TranslationBundleMap = Readonly<Record<string, (locale: string | null) => Promise<TranslationBundle>>>;

/** What a component may say of itself. */
export interface VComponentStatics<Props extends object> {
  readonly metadata?: VComponentMetadata;
  readonly defaultProps?: Partial<Props>;
  readonly translationBundleMap?: TranslationBundleMap;
}

export type VComponentClass<Props extends object> = ComponentClass<Props> & VComponentStatics<Props>;

/** What all elements of one tag share. */
export interface VComponentDescription {
  readonly tag: string;
  readonly metadata: VComponentMetadata;
  readonly translationBundleMap: TranslationBundleMap | undefined;
  /** The global properties that the component receives, by the attribute of each. */
  readonly globalProperties: ReadonlyMap<string, string>;
}

export interface VComponentDefinition<Props extends object> extends VComponentDescription {
  readonly component: VComponentClass<Props>;
}
