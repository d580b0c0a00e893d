/*
 * Renders a word cloud and keeps track of its words. Each render draws into a new container and
 * collects the words' peers by data index, and only then restores focus, selection and
 * highlighting, which all work on these peers. The old container stays until the render finishes,
 * so that the animation can lead from one to the other. Event manager and automation reach the
 * words through the methods of this class.
 */
import { BlackBoxAnimationHandler } from '../../plx/anim/blackBoxAnimationHandler.ts';
import { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { EventCallback, Id } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { CategoryRolloverHandler } from '../../plx/input/pointer/categoryRolloverHandler.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { ItemKeyboardHandler } from '../items/itemKeyboardHandler.ts';
import { TagCloudAutomation } from './tagCloudAutomation.ts';
import { TagCloudDefaults } from './tagCloudDefaults.ts';
import { TagCloudEventManager } from './tagCloudEventManager.ts';
import type { TagCloudObjPeer } from './tagCloudItem.ts';
import type { TagCloudOptions } from './tagCloudOptions.ts';
import { _renderItems } from './tagCloudRenderer.ts';

/** Shows words whose size depends on their value. */
export class TagCloud extends BaseComponent<TagCloudOptions> {
  protected override readonly Defaults: TagCloudDefaults;
  protected override EventManager: TagCloudEventManager;
  #wordContainer: Container | undefined;
  /** Displayed words, by the index of their item in the data. */
  #objects = new Map<number, TagCloudObjPeer>();

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new TagCloudDefaults(context);
    this.EventManager = new TagCloudEventManager(context, callback, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new ItemKeyboardHandler(this.EventManager));
  }

  override getEventManager(): TagCloudEventManager {
    return this.EventManager;
  }

  /**
   * Without arguments, this draws again with the current options and size.
   */
  override render(options?: TagCloudOptions, width = this.Width, height = this.Height): void {
    this.SetOptions(options);
    [this.Width, this.Height] = [width, height];
    this.getCtx().hideTooltips();
    this.setSelectionMode(this.Options.selectionMode);
    // New options bring their own selection. A repeated render keeps what is selected now, which
    // has to be read before the words are replaced.
    const selection = options ? this.Options.selection : this.getSelectionHandler()?.getSelectedIds();
    const [context, oldContainer, bounds] = [this.getCtx(), this.#wordContainer, new Rectangle(0, 0, width, height)];
    const wordContainer = new Container(context);
    this.addChild(wordContainer);
    this.#wordContainer = wordContainer;
    // Starting with an empty map matters, since a word that is now hidden would otherwise keep its
    // old peer.
    this.#objects = new Map();
    if (_renderItems(this, wordContainer, bounds).length === 0) this.#renderEmptyText(wordContainer, bounds);
    this.EventManager.moveFocus(this.getObjects());
    // Selection and highlighting go through the registered peers, so they must follow the drawing
    // of the words.
    this.select(selection ?? []);
    this.highlight(this.Options.highlightedCategories ?? []);

    const { animationOnDisplay, animationOnDataChange, styleDefaults } = this.Options;
    // Converts milliseconds to seconds: 500 becomes 0.5. A missing duration becomes 0.
    const duration = (CSSStyle.getTimeMilliseconds(styleDefaults?.animationDuration) ?? 0) / 1000;
    const animation = oldContainer
      ? BlackBoxAnimationHandler.getCombinedAnimation(
          context,
          animationOnDataChange,
          oldContainer,
          wordContainer,
          bounds,
          duration,
        )
      : BlackBoxAnimationHandler.getInAnimation(context, animationOnDisplay, wordContainer, bounds, duration);
    // A render without new options isn't animated. The old container is removed only in the
    // callback, as the combined animation needs both containers.
    this.FinishRender(options && animation, () => {
      if (oldContainer) this.removeChild(oldContainer);
      oldContainer?.destroy();
    });
  }

  /**
   * The index is the one in the data, not the position among the displayed words. A second peer
   * with the same index replaces the first.
   */
  registerObject(peer: TagCloudObjPeer, index: number): void {
    this.#objects.set(index, peer);
  }

  getObjects(): readonly TagCloudObjPeer[] {
    return [...this.#objects.values()];
  }

  /**
   * Indexes can have gaps, so the size of the map says nothing about the highest index.
   */
  getObjectsByIndex(): ReadonlyMap<number, TagCloudObjPeer> {
    return this.#objects;
  }

  /**
   * Every setting other than "any" counts as having to match all categories.
   */
  override highlight(categories: readonly string[]): void {
    CategoryRolloverHandler.highlight(categories, this.getObjects(), this.Options.highlightMatch === 'any');
  }

  override select(selection: readonly Id[]): void {
    this.getSelectionHandler()?.processInitialSelections(selection, this.getObjects());
  }

  override getAutomation(): TagCloudAutomation {
    return new TagCloudAutomation(this);
  }

  /**
   * The application's own text comes before the translated one.
   */
  #renderEmptyText(wordContainer: Container, bounds: Rectangle): void {
    const text = this.Options.emptyText ?? this.Options.translations?.labelNoData ?? '';
    BaseComponent.renderEmptyText(wordContainer, text, bounds, this.EventManager, this.Options._statusMessageStyle);
  }
}
