/*
 * Turns options, arrow keys and size changes into calls on a ConveyorBeltEngine, and defines the
 * custom element that exposes them. The engine moves the children of the element into a scrolling
 * container and answers through callbacks, which show or hide the arrows and write
 * `scrollPosition`. Engine and arrows live from `#build` to `#removeParts`, so the other methods
 * reach them with `?.`. A new `scrollPosition` goes straight to an existing engine, whereas a
 * change of orientation, arrows or container replaces both parts.
 */
import { type ElementOf, element } from '../elements/element.ts';
import { boolean, either, number, object, oneOf, record, string } from '../elements/property.ts';
import { Context } from '../kernel/busy/context.ts';
import { addResizeListener, removeResizeListener } from '../kernel/dom/domUtils.ts';
import { isFormFieldTarget } from '../kernel/dom/isFormFieldTarget.ts';
import { Logger } from '../kernel/logger.ts';
import { StripArrows } from '../layouts/filmstrip/stripArrows.ts';
import { restoreFocusAfter } from '../layouts/filmstrip/stripFocus.ts';
import { BaseComponent, type SubIdLocator } from '../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../widget/options/flags.ts';
import { relocatingSlots } from '../widget/slotRelocation.ts';
import { subtreeAttached, subtreeDetached } from '../widget/subtrees.ts';
import { ConveyorBeltEngine } from './conveyorBeltEngine.ts';
import '../kernel/theme/index.css';
import '../layouts/filmstrip/filmStrip.css';
import './conveyorBelt.css';

const kxConveyorBelt = element(
  'kx-conveyor-belt',
  {
    orientation: oneOf('horizontal', 'vertical').or('horizontal'),
    /** With "auto", only mouse users see arrows. Touch users scroll the belt directly. */
    arrowVisibility: oneOf('auto', 'visible', 'hidden').or('auto'),
    /** In pixels. */
    scrollPosition: number.or(0).writeback(),
    /** Element in the belt whose children are the items, or a selector for it. */
    containerParent: either(string, object()).as<string | Element>().or(null),
    disabled: boolean.or(false),
    translations: record({ tipArrowNext: string, tipArrowPrevious: string }).or({}),
  },
  { methods: ['scrollElementIntoView', 'refresh', 'getNodeBySubId', 'getSubIdByNode'] },
);

export type ConveyorBeltOptions = OptionsOf<typeof kxConveyorBelt>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-conveyor-belt': ElementOf<typeof kxConveyorBelt, ConveyorBelt>;
  }
}

const indicatorClass = 'kx-conveyorbelt-overflow-indicator';
/**
 * These words occur both in the sub-IDs and in the `kx-` classes of the arrows, so both lookups in
 * the class can translate between the two.
 */
const ends = ['start', 'end', 'top', 'bottom'];

/** Shows its children in a row or column, and scrolls them if they don't fit. */
export class ConveyorBelt extends BaseComponent<ConveyorBeltOptions> {
  static override readonly widgetName: string = 'kxConveyorBelt';
  static override readonly defaults: object = kxConveyorBelt.defaults;

  #engine: ConveyorBeltEngine | undefined;
  #arrows: StripArrows | undefined;

  scrollElementIntoView(child: Element): void {
    this.#engine?.scrollIntoView(child);
  }

  /** Updates the belt after children were added or removed. */
  override refresh(): void {
    super.refresh();
    this.#rebuild();
  }

  override destroy(): void {
    // The parts go first, so that the children are back at their old places and the resize
    // listeners are gone before the base class cleans up.
    relocatingSlots(() => this.#removeParts());
    this.element.classList.remove('kx-conveyorbelt', 'kx-component', 'kx-conveyorbelt-vertical');
    super.destroy();
    this.removeUniqueId();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    if (!locator?.subId) return super.getNodeBySubId(locator);
    const end = ends.find((each) => `kx-conveyorbelt-${each}-overflow-indicator` === locator.subId);
    return end ? this.element.querySelector(`.${indicatorClass}.kx-${end}`) : null;
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    // The node may be an arrow itself or lie deep inside one. For other nodes `indicator` is
    // undefined, no end matches, and the result is null.
    const indicator = this.#arrows?.arrows.find((arrow) => arrow.contains(node));
    const end = ends.find((each) => indicator?.classList.contains(`kx-${each}`));
    return end ? { subId: `kx-conveyorbelt-${end}-overflow-indicator` } : null;
  }

  override _NotifyShown(): void {
    super._NotifyShown();
    // A hidden belt has a length of 0 and may have lost its scroll position. Now it can be
    // measured, so the engine restores the position it last reported.
    this.#engine?.setup();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element } = this;
    if (this.readOption('disabled') === true) warnOfDisabled();
    element.classList.add('kx-conveyorbelt', 'kx-component');
    this.uniqueId();
    // Added here and not in `#build`, because a rebuild would otherwise add another listener and
    // one key press would cause several steps.
    element.addEventListener('keydown', (event) => this.#handleKey(event), { signal: this.ended });
    this.#build();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    // `#build` doesn't observe sizes itself. This covers the first build, and `#rebuild` covers
    // the later ones.
    this.#observeSizes();
  }

  protected override _ReleaseResources(): void {
    super._ReleaseResources();
    this.#unobserveSizes();
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    // The engine stores the position that the belt actually reaches.
    if (name === 'scrollPosition' && this.#engine) {
      // Values that aren't numbers become 0. With arrows of 40 px, a position of 200 scrolls the
      // container to 160. If it can scroll no further than 100, the engine reports 140. While the
      // belt has no length, the engine just remembers the position until `setup` can apply it.
      this.#engine.setScroll(Number(value) || 0, true);
      return;
    }
    if (name === 'disabled') warnOfDisabled();
    super._setOption(name, value, flags);
    // Must follow the call of the base method, because `#build` reads the options again. It
    // doesn't read `disabled`, so that option needs no rebuild.
    if (name !== 'disabled') this.#rebuild();
  }

  /** A belt can't be disabled, so it must not look disabled. */
  protected override _OptionStored(name: string, value: unknown): void {
    if (name !== 'disabled') super._OptionStored(name, value);
  }

  get #isVertical(): boolean {
    return this.option('orientation') === 'vertical';
  }

  /**
   * The media query is read during a build, so plugging in a mouse later has no effect until the
   * next rebuild.
   */
  get #hasArrows(): boolean {
    const visibility = this.option('arrowVisibility');
    return visibility === 'visible' || (visibility === 'auto' && matchMedia('(hover: hover)').matches);
  }

  #rebuild(): void {
    // Moving a focused child within the document makes it lose its focus, hence the wrapper around
    // both steps.
    restoreFocusAfter(this.element, () =>
      relocatingSlots(() => {
        this.#removeParts();
        this.#build();
        // If the resources are released at the moment, `_SetupResources` observes the new parts
        // later.
        if (!this.resources.aborted) this.#observeSizes();
      }),
    );
  }

  #build(): void {
    const { element } = this;
    const isVertical = this.#isVertical;
    element.classList.toggle('kx-conveyorbelt-vertical', isVertical);
    const parent = this.option('containerParent');
    subtreeDetached(element);
    // The selector is resolved before the engine moves the children, and the element that it finds
    // stays valid after the move. If the option is null or nothing matches, the children of the
    // belt are the items.
    const settings = {
      isVertical,
      contentParent: (typeof parent === 'string' ? parent && element.querySelector(parent) : parent) || undefined,
      scrollPosition: this.option('scrollPosition') ?? 0,
    };
    // The callbacks look up `#arrows` at each call, because the arrows don't exist yet when the
    // engine is constructed.
    this.#engine = new ConveyorBeltEngine(element, settings, {
      measureArrow: () => Math.round(this.#arrows?.measure(isVertical) ?? 0),
      updateArrows: (hasPrevious, hasNext) => this.#arrows?.updateVisibility(hasPrevious, hasNext),
      setScrollPosition: (scrollPosition) => {
        this.option({ scrollPosition }, { _context: { internalSet: true, writeback: true } });
      },
      addBusyState: (description) => Context.getContext(element).getBusyContext().addBusyState({ description }),
    });
    // Made after the engine, whose constructor moves the existing children of the belt into the
    // scrolling content. Arrows that were already there would scroll away with the items.
    this.#arrows = this.#hasArrows ? this.#makeArrows(isVertical) : undefined;
    subtreeAttached(element);
    // Comes last because it measures the arrows and then applies the initial scroll position.
    this.#engine.setup();
  }

  #makeArrows(isVertical: boolean): StripArrows {
    const arrows = new StripArrows(this.element, {
      isVertical,
      placement: 'overlay',
      isOnHover: false,
      informationId: this.element.id,
      translate: (key) => this.getTranslatedString(key.includes('Next') ? 'tipArrowNext' : 'tipArrowPrevious'),
      turn: (isForward) => this.#engine?.step(isForward),
    });
    for (const arrow of arrows.arrows) arrow.classList.add(indicatorClass);
    return arrows;
  }

  #removeParts(): void {
    // Must come before `#engine` is cleared: without an engine, `#observedElements` is empty and
    // the listeners would stay.
    this.#unobserveSizes();
    this.#arrows?.takeDown();
    this.#engine?.destroy();
    this.#arrows = undefined;
    this.#engine = undefined;
  }

  /**
   * A field holding one function, because removing a listener takes the same reference that was
   * added.
   */
  readonly #handleResize = (): void => this.#engine?.setup();

  #observeSizes(): void {
    for (const part of this.#observedElements) addResizeListener(part, this.#handleResize, 25, true);
  }

  #unobserveSizes(): void {
    for (const part of this.#observedElements) removeResizeListener(part, this.#handleResize);
  }

  /**
   * The belt determines the visible length and the content container the total length, so a change
   * of either affects the arrows.
   */
  get #observedElements(): readonly HTMLElement[] {
    return this.#engine ? [this.element, this.#engine.contentContainer] : [];
  }

  /** Handles keys only if the belt itself can be focused. */
  #handleKey(event: KeyboardEvent): void {
    const { key, target, altKey, ctrlKey, metaKey } = event;
    const { element } = this;
    const canFocus = element.hasAttribute('tabindex') && element.tabIndex >= 0;
    // Keys that an item has already handled, shortcuts with modifiers and typing in form fields
    // keep their usual effect.
    if (event.defaultPrevented || !canFocus || altKey || ctrlKey || metaKey || isFormFieldTarget(target)) return;
    const horizontalKeys =
      this._GetReadingDirection() === 'rtl' ? ['ArrowRight', 'ArrowLeft'] : ['ArrowLeft', 'ArrowRight'];
    // In a right-to-left row the left arrow key leads forward. A column ignores the reading
    // direction.
    const [back, forward] = this.#isVertical ? ['ArrowUp', 'ArrowDown'] : horizontalKeys;
    if (key !== back && key !== forward) return;
    // Otherwise the browser could scroll by itself in addition to the step.
    event.preventDefault();
    this.#engine?.step(key === forward);
  }
}

function warnOfDisabled(): void {
  Logger.warn("Kestrix ConveyorBelt: 'disabled' property not supported");
}

defineWidget(kxConveyorBelt, ConveyorBelt);
