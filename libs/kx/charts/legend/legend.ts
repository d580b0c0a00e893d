import { equals } from '../../kernel/keyUtils.ts';
import { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { ComponentEvent, EventCallback, Peer } from '../../plx/component/contract.ts';
import { Dimension } from '../../plx/geom/dimension.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { CategoryRolloverHandler } from '../../plx/input/pointer/categoryRolloverHandler.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { LegendAutomation } from './legendAutomation.ts';
import { LegendDefaults } from './legendDefaults.ts';
import { LegendEventManager } from './legendEventManager.ts';
import { LegendKeyboardHandler } from './legendKeyboardHandler.ts';
import type { LegendObjPeer } from './legendObjPeer.ts';
import type { LegendOptions } from './legendOptions.ts';
import { type DrawnLegend, measure, render } from './legendRenderer.ts';

/** Shows which color or symbol represents which category. Clicking an item can hide its category. */
export class Legend extends BaseComponent<LegendOptions> {
  protected override readonly Defaults: LegendDefaults;
  protected override EventManager: LegendEventManager;
  #container: Container | undefined;
  #drawnParts: DrawnLegend | undefined;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new LegendDefaults(context);
    this.EventManager = new LegendEventManager(context, callback, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new LegendKeyboardHandler(this.EventManager, this));
  }

  override getEventManager(): LegendEventManager {
    return this.EventManager;
  }

  /** Returns the size that a render would need in the given space, including the outer gaps. Doesn't draw anything. */
  getPreferredSize(options: LegendOptions, maxWidth: number, maxHeight: number): Dimension {
    const { w, h } = measure(this, this.Defaults.calcOptions(options), maxWidth, maxHeight);
    return new Dimension(w, h);
  }

  override render(options?: LegendOptions, width = this.Width, height = this.Height): void {
    this.SetOptions(options);
    [this.Width, this.Height] = [width, height];
    const focus = this.EventManager.getFocus();
    const isFocusShown = focus?.isShowingKeyboardFocusEffect?.() ?? false;
    const oldContainer = this.#container;
    const container = new Container(this.getCtx());
    this.addChild(container);
    this.#container = container;
    this.#drawnParts = render(this, container, new Rectangle(0, 0, width, height));
    this.highlight(this.getOptions().highlightedCategories ?? []);
    this.setKeyboardFocus(focus, isFocusShown);
    this.FinishRender(undefined, () => {
      if (oldContainer) this.removeChild(oldContainer);
      oldContainer?.destroy();
    });
  }

  /** Returns the bounds of the drawn legend. Empty if nothing is drawn. */
  getContentDimensions(): Rectangle {
    return this.#drawnParts?.box.clone() ?? new Rectangle();
  }

  getItemPeers(): readonly LegendObjPeer[] {
    return this.#drawnParts?.peers ?? [];
  }

  __getKeyboardObjects(): readonly Peer[] {
    return [...(this.#drawnParts?.buttons ?? []), ...this.getItemPeers().filter((peer) => peer.isNavigable())];
  }

  isNavigable(): boolean {
    return this.__getKeyboardObjects().length > 0;
  }

  /** Focuses the item with the same ID, or the first one, so that the focus survives a render. */
  setKeyboardFocus(peer: Peer | undefined, isShown: boolean): void {
    const objects = this.__getKeyboardObjects();
    const id = peer?.getId?.();
    const next = objects.find((item) => id !== undefined && equals(item.getId?.(), id)) ?? objects[0];
    this.EventManager.setFocus(next);
    if (isShown) this.EventManager.showFocus(true);
  }

  override highlight(categories: readonly string[]): void {
    const { highlightMatch, hiddenCategories = [] } = this.getOptions();
    const visibleCategories = categories.filter((category) => !hiddenCategories.includes(category));
    CategoryRolloverHandler.highlight(visibleCategories, this.getItemPeers(), highlightMatch === 'any');
  }

  /** Highlights the same categories as another component. */
  processEvent(event: ComponentEvent, source?: Displayable): void {
    if (event.type === 'categoryHighlight' && source !== this) this.highlight(event.categories);
  }

  /** Doesn't redraw a legend in a chart, because the chart does that. */
  categoriesChanged(): void {
    if (this.IsParentRoot()) this.render();
  }

  /** Does nothing if the legend doesn't scroll. */
  scrollIntoView(node: Displayable): void {
    this.#drawnParts?.pane?.scrollIntoView(node);
  }

  override getAutomation(): LegendAutomation {
    return new LegendAutomation(this);
  }
}
