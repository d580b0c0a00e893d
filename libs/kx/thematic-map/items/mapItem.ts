import { compareValues } from '../../kernel/equality.ts';
import type { Id, Peer } from '../../plx/component/contract.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import type { TooltipContent } from '../../plx/overlay/htmlTooltipManager.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import { SelectionEffectUtils } from '../../plx/shapes/selectionEffectUtils.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { ThematicMapDataLayer } from '../dataLayer.ts';
import type { DataLayerOptions, ItemOptions, PlaceOptions } from '../mapOptions.ts';
import type { ItemState } from './itemState.ts';
import { paintRing } from './looks.ts';
import type { MapView } from './view.ts';

const NO_STATE: ItemState = { hovered: false, selected: false, focused: false };

export type StateRenderer = keyof Pick<DataLayerOptions, 'hoverRenderer' | 'selectionRenderer' | 'focusRenderer'>;

/** An area, marker or link that represents a row of the application. */
export abstract class MapItem<Data extends ItemOptions = ItemOptions> implements Peer {
  protected readonly view: MapView;
  #state = NO_STATE;
  #ring: Shape | undefined;

  constructor(
    protected readonly dataLayer: ThematicMapDataLayer,
    protected readonly data: Data,
    protected readonly displayable: Displayable,
    protected readonly locationName?: string,
  ) {
    this.view = dataLayer.view;
    const css = data.svgStyle ?? data.style;
    if (css) displayable.setStyle(typeof css === 'string' ? CSSStyle.cssStringToObject(css) : css);
    const className = data.svgClassName ?? data.className;
    if (className) displayable.addClassName(className);
    if (this.isSelectable()) displayable.setCursor(SelectionEffectUtils.getSelectingCursor());
    this.view.getEventManager()?.associate(displayable, this);
  }

  /** Returns the shape whose borders show the item's state. */
  protected abstract getEffectShape(): Shape;
  /** Creates the focus ring, which becomes a child of the effect shape. */
  protected abstract createRing(): Shape;
  /** Returns the place that the application has set. Links have none. */
  abstract getPlace(): PlaceOptions;

  /** Lets the application draw a state change. Returns false if the map has to do it. */
  protected drawContent(_kind: StateRenderer, _state: ItemState, _previousState: ItemState): boolean {
    return false;
  }

  getId(): Id {
    return this.data.id;
  }

  getDataLayer(): ThematicMapDataLayer {
    return this.dataLayer;
  }

  getDisplayable(): Displayable {
    return this.displayable;
  }

  getDisplayables(): readonly Displayable[] {
    return [this.displayable];
  }

  getTargetElem(): Element {
    return this.displayable.getElem();
  }

  getLabelText(): string | undefined {
    return this.data.label;
  }

  getCategories(): readonly string[] {
    const label = this.getLabelText();
    return this.data.categories ?? (label ? [label] : []);
  }

  isSelectable(): boolean {
    return this.data.selectable !== 'off' && this.dataLayer.getSelectionHandler() !== undefined;
  }

  isSelected(): boolean {
    return this.#state.selected;
  }

  setSelected(selected: boolean): void {
    this.#updateState({ selected }, 'selectionRenderer');
    this.updateAriaLabel();
  }

  showHoverEffect(): void {
    this.#updateState({ hovered: true }, 'hoverRenderer');
  }

  hideHoverEffect(): void {
    this.#updateState({ hovered: false }, 'hoverRenderer');
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#state.focused;
  }

  showKeyboardFocusEffect(): void {
    this.#updateState({ focused: true }, 'focusRenderer');
  }

  hideKeyboardFocusEffect(): void {
    this.#updateState({ focused: false }, 'focusRenderer');
  }

  highlight(_isDimmed: boolean, alpha: number): void {
    this.displayable.setAlpha(alpha);
  }

  /** Removes the item without an animation. */
  remove(): void {
    for (const node of this.getDisplayables()) {
      this.view.touchedElements.removeWhenReleased(node.getElem(), () => {
        // Old items are the first children, but `removeChild` searches from the end, which is slow for thousands of
        // items.
        const parent = node.getParent();
        parent?.removeChildAt(parent.getChildIndex(node));
        node.destroy();
      });
    }
  }

  getState(): ItemState {
    return this.#state;
  }

  /**
   * Shows the map's default effects for a state. Renderers of the application can combine them with their own effects.
   */
  showDefaultState({ hovered, selected, focused }: ItemState): void {
    const shape = this.getEffectShape();
    shape.setSelected(selected);
    if (hovered) shape.showHoverEffect();
    else shape.hideHoverEffect();
    this.#showRing(focused);
  }

  getKeyboardBoundingBox(space: Displayable = this.view.getCtx().getStage()): Rectangle {
    return this.displayable.getDimensions(space);
  }

  getNextNavigable(event: BaseEvent): Peer | undefined {
    return this.view.getNextNavigable(this, event);
  }

  getDatatipColor(): string | undefined {
    return undefined;
  }

  getShortDesc(): string | undefined {
    const description = Displayable.resolveShortDesc(this.data.shortDesc, () => this.#describe());
    const name = this.view.getOptions().tooltipDisplay === 'auto' ? this.locationName : undefined;
    return name && description ? `${name}: ${description}` : (name ?? description);
  }

  getDatatip(): TooltipContent | undefined {
    const { tooltipDisplay, _tooltip: renderer } = this.view.getOptions();
    if (tooltipDisplay === 'none') return undefined;
    if (!renderer) return this.getShortDesc();
    return this.view.getCtx().getTooltipManager().getCustomTooltip(renderer, this.getDataContext());
  }

  /** Returns the context for renderers of tooltips and templates. */
  getDataContext(): Record<string, unknown> {
    const { component, ...others } = this.#describe();
    return { ...others, component, color: this.getDatatipColor(), tooltip: this.getShortDesc() };
  }

  getAriaLabel(): string {
    const { stateSelected, stateUnselected } = this.view.getOptions().translations ?? {};
    const state = this.isSelected() ? stateSelected : stateUnselected;
    const states = this.isSelectable() && state ? [state] : [];
    return Displayable.generateAriaLabel(
      this.getShortDesc() ?? this.getLabelText() ?? this.getFallbackDescription(),
      states,
    );
  }

  /** On devices with a mouse, the event manager sets the label when the item receives the keyboard focus. */
  updateAriaLabel(): void {
    const label = this.getAriaLabel();
    this.displayable.setAriaRole(label ? 'img' : undefined);
    if (!Agent.deferAriaCreation()) this.displayable.setAriaProperty('label', label);
  }

  /** Describes an item without its own text to screen readers. */
  protected getFallbackDescription(): string | undefined {
    return undefined;
  }

  #describe(): Record<string, unknown> {
    const { id, _itemData: itemData, _noTemplate } = this.data;
    const { location, x, y } = this.getPlace();
    return {
      ...{ id, location, x, y, itemData },
      data: _noTemplate ? itemData : this.data,
      label: this.getLabelText(),
      locationName: this.locationName,
      component: this.view.getOptions()._widgetConstructor,
    };
  }

  /**
   * Ignores unchanged states. An item that is redrawn under the pointer is hovered again, and would otherwise redraw
   * itself endlessly.
   */
  #updateState(change: Partial<ItemState>, kind: StateRenderer): void {
    const previous = this.#state;
    const next = { ...previous, ...change };
    if (compareValues(previous, next)) return;
    this.#state = next;
    if (!this.drawContent(kind, this.#state, previous)) this.showDefaultState(this.#state);
  }

  #showRing(isFocused: boolean): void {
    if (!isFocused) {
      this.#ring?.removeFromParent();
      return;
    }
    if (!this.#ring) {
      this.#ring = this.createRing();
      this.#ring.setFill();
      const { hoverColor } = this.view.getOptions().styleDefaults?.dataAreaDefaults ?? {};
      paintRing(this.#ring, Agent.getFocusColor(), hoverColor);
    }
    const parent = this.getEffectShape();
    if (!parent.contains(this.#ring)) parent.addChild(this.#ring);
  }
}
