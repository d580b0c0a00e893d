/*
 * Extends the general element state with what a virtual-DOM component needs: translations loaded
 * before creation completes, slot content in a form that the renderer can place, and the values of
 * global attributes that the component receives.
 */
import type { TranslationBundle } from 'vdom-components';
import { ElementState } from '../elements/elementState.ts';
import type { TrackChildren } from '../elements/metadata.ts';
import type { SlotMap } from '../elements/slots.ts';
import type { VComponentDescription } from './definition.ts';
import { wrapChangingContent } from './slots/changingContent.ts';
import { loadTranslationBundles } from './translationBundles.ts';

/** Prepares everything that a component needs before its first render. */
export class VComponentState extends ElementState {
  /** Values of the global properties that the component receives. */
  readonly globalValues: Record<string, unknown> = {};
  readonly #description: VComponentDescription;
  /**
   * Stays empty until `GetPreCreatedPromise` has loaded the bundles, or for good if the
   * description names none.
   */
  #translations: Readonly<Record<string, TranslationBundle>> = {};

  constructor(element: HTMLElement, description: VComponentDescription) {
    super(element);
    this.#description = description;
  }

  getTranslationBundleMap(): Readonly<Record<string, TranslationBundle>> {
    return this.#translations;
  }

  override getTrackChildrenOption(): TrackChildren {
    return 'immediate';
  }

  override allowPropertyChangedEvents(): boolean {
    return this.isPostCreateCallbackOrComplete();
  }

  override async GetPreCreatedPromise(): Promise<void> {
    await super.GetPreCreatedPromise();
    const { translationBundleMap } = this.#description;
    if (translationBundleMap) this.#translations = await loadTranslationBundles(translationBundleMap);
  }

  override getSlotMap(create: true): SlotMap;
  override getSlotMap(create?: boolean): SlotMap | undefined;
  override getSlotMap(create = false): SlotMap | undefined {
    // Must happen before the map is created, since the map holds the nodes that the renderer
    // places. With an existing map, the content isn't wrapped again.
    if (create && !super.getSlotMap()) wrapChangingContent(this.Element);
    return super.getSlotMap(create);
  }

  override IsTransferAttribute(attribute: string): boolean {
    return this.#description.globalProperties.has(attribute);
  }

  override GetDescriptiveTransferAttributeValue(attribute: string): string {
    const property = this.#description.globalProperties.get(attribute) ?? attribute;
    // An empty attribute counts as missing, so the stored value is used: with "" and a stored 0,
    // the result is "0". Without either, it's an empty text.
    return this.Element.getAttribute(attribute) || String(this.globalValues[property] ?? '');
  }
}
