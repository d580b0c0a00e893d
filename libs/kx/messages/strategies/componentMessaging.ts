/*
 * Connects a form control to the strategies that present its messages and hints. The constructor
 * plans the strategies from the control's options, activation starts them, and later updates merge
 * changed content and pass it to those that want it. Strategies hold a reference to this object
 * and read the control, launcher, content elements and merged content back through its underscored
 * getters, so that state has to be set before a strategy is called. Activating again while active
 * plans anew and replaces only what differs.
 */
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { DefaultMessagingStrategy } from './defaultMessagingStrategy.ts';
import type { MessagedControl, MessagingContent } from './messagingContent.ts';
import type { MessagingStrategy } from './messagingStrategy.ts';
import { PlaceholderMessagingStrategy } from './placeholderMessagingStrategy.ts';
import { planStrategies, STRATEGY_TYPE, type StrategyType } from './strategyTypes.ts';

export type MessagingStrategyClass = new (parts: readonly string[]) => MessagingStrategy;

/**
 * Classes by strategy type, shared by all controls. A type without an entry, such as "notewindow"
 * before anything is registered for it, falls back to the default strategy, which only marks the
 * control.
 */
const strategyClasses = new Map<StrategyType, MessagingStrategyClass>([
  [STRATEGY_TYPE.NONE, DefaultMessagingStrategy],
  [STRATEGY_TYPE.PLACEHOLDER, PlaceholderMessagingStrategy],
]);

function createStrategy(type: StrategyType, parts: readonly string[]): MessagingStrategy {
  return new (strategyClasses.get(type) ?? DefaultMessagingStrategy)(parts);
}

/**
 * Shows the assistance of a form control: messages, hints, help, and the label if it's inside the control. Chooses the
 * strategies for this control, and keeps them up to date.
 */
export class ComponentMessaging<Control extends MessagedControl = MessagedControl> {
  static readonly _STRATEGY_TYPE = STRATEGY_TYPE;

  #control: Control | undefined;
  /**
   * Strategies are notified in insertion order. One that is added by a reactivation goes to the
   * end, so it can run after "none" although the plan lists it first.
   */
  readonly #strategies = new Map<StrategyType, MessagingStrategy>();
  #isActive = false;
  #launcher: HTMLElement | null = null;
  #contentElements: readonly HTMLElement[] = [];
  #content: MessagingContent = {};

  constructor(control: Control) {
    this.#control = control;
    // Strategies are only created here. They have no access to the control until activation hands
    // them this object.
    for (const [type, parts] of this.#plan(control)) this.#strategies.set(type, createStrategy(type, parts));
  }

  /**
   * Sets the strategy class of a type for all controls that are created from now on. Returns a function that restores
   * the previous class.
   */
  static registerMessagingStrategy(type: StrategyType, strategyClass: MessagingStrategyClass): () => void {
    const previousClass = strategyClasses.get(type);
    strategyClasses.set(type, strategyClass);
    // Puts back the class that was registered before this call, so nested registrations must be
    // undone in reverse order.
    return () => {
      if (previousClass) strategyClasses.set(type, previousClass);
      else strategyClasses.delete(type);
    };
  }

  /**
   * Starts showing the assistance, or applies changed options of the control. Popups open beside the launcher, and the
   * content elements hold the value.
   */
  activate(launcher: HTMLElement | null, contentElements: readonly HTMLElement[], content: MessagingContent): void {
    this.#launcher = launcher;
    this.#contentElements = contentElements;
    // Must come before the strategies are called: the placeholder strategy, for example, reads the
    // hint during its own activation.
    this._setMessagingContent(content);
    if (this.#isActive) {
      this.#reactivate();
      return;
    }
    for (const strategy of this.#strategies.values()) strategy.activate(this);
    this.#isActive = true;
  }

  update(content: MessagingContent): void {
    this._setMessagingContent(content);
    // The filter sees only the members passed in this call, while the strategy then reads the
    // merged content. Updating with just a title therefore skips the placeholder strategy. Before
    // activation, the content is merged but nobody is notified.
    for (const strategy of this.#getActiveStrategies()) if (strategy.shouldUpdate(content)) strategy.update();
  }

  deactivate(): void {
    // Strategies still need the control and its elements to remove their marks, so those
    // references are cleared afterwards. Because the strategies are discarded too, showing
    // assistance again takes a new instance.
    for (const strategy of this.#strategies.values()) strategy.deactivate();
    this.#strategies.clear();
    this.#isActive = false;
    this.#control = undefined;
    this.#launcher = null;
    this.#contentElements = [];
  }

  close(): void {
    for (const strategy of this.#getActiveStrategies()) strategy.close();
  }

  setupResources(): void {
    for (const strategy of this.#getActiveStrategies()) strategy.setupResources();
  }

  releaseResources(): void {
    for (const strategy of this.#getActiveStrategies()) strategy.releaseResources();
  }

  _isActive(): boolean {
    return this.#isActive;
  }

  _getComponent(): Control | undefined {
    return this.#control;
  }

  _getLauncher(): HTMLElement | null {
    return this.#launcher;
  }

  _getContentElement(): readonly HTMLElement[] {
    return this.#contentElements;
  }

  _getMessagingContent(): MessagingContent {
    return this.#content;
  }

  /** Merges new content into the current content, without notifying the strategies. */
  _setMessagingContent(content: MessagingContent): void {
    this.#content = { ...this.#content, ...content };
  }

  #getActiveStrategies(): readonly MessagingStrategy[] {
    // Returns a copy, so a strategy that causes a reactivation while being called doesn't change
    // the list being walked. Empty before activation and after deactivation.
    return this.#isActive ? [...this.#strategies.values()] : [];
  }

  #plan(control: Control): ReturnType<typeof planStrategies> {
    // Options are read anew for each plan. Anything but a plain record counts as no display
    // options, which in "displayOptions" mode leaves only the label to plan.
    const displayOptions = control.readOption('displayOptions');
    return planStrategies({
      mode: control._getResolvedUserAssistance(),
      displayOptions: isPlainRecord(displayOptions) ? displayOptions : {},
      labelEdge: control._ResolveLabelEdgeStrategyType(),
      hasPlaceholder: !!control.readOption('placeholder'),
      hasLabelHint: !!control.readOption('labelHint'),
    });
  }

  #reactivate(): void {
    if (!this.#control) return;
    const plan = this.#plan(this.#control);
    // Removes outdated strategies before starting new ones, so their cleanup can't undo what a new
    // strategy has just set. Deleting the current entry doesn't disturb the iteration of a Map.
    for (const [type, strategy] of this.#strategies) {
      if (plan.has(type)) continue;
      this.#strategies.delete(type);
      strategy.deactivate();
    }
    for (const [type, parts] of plan) {
      const strategy = this.#strategies.get(type);
      if (strategy) {
        // A strategy whose type is still planned keeps its state and only gets its new parts.
        // Going from "none" to "notewindow" for messages, "none" is reactivated with fewer parts
        // and the note window is created.
        strategy.reactivate(parts);
      } else {
        const newStrategy = createStrategy(type, parts);
        this.#strategies.set(type, newStrategy);
        newStrategy.activate(this);
      }
    }
  }
}
