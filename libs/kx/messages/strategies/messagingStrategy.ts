import { getUniqueId } from '../../elements/uniqueId.ts';
import type { MessageRecord } from '../../locale/message.ts';
import { addIdReference, removeIdReference } from '../../widget/idReferences.ts';
import type { ComponentMessaging } from './componentMessaging.ts';
import type { ComponentValidity } from './componentValidity.ts';
import type { MessagedControl, MessagingContent } from './messagingContent.ts';

let idCount = 0;

/** One way to show the assistance of a form control. Subclasses decide what happens in each step. */
export class MessagingStrategy<Control extends MessagedControl = MessagedControl> {
  #parts: readonly string[];
  #messaging: ComponentMessaging<Control> | undefined;
  #hasRequestedHints = false;

  /** `parts` lists the parts of the assistance to show, such as "messages" and "converterHint". */
  constructor(parts: readonly string[]) {
    this.#parts = parts;
  }

  activate(messaging: ComponentMessaging<Control>): void {
    this.#messaging = messaging;
  }

  /** Changes the parts to show. */
  reactivate(parts: readonly string[]): void {
    this.#parts = parts;
  }

  deactivate(): void {}

  close(): void {}

  /** Called when the control has returned to the page. */
  setupResources(): void {}

  releaseResources(): void {}

  /** Whether the strategy needs an update for this new content. */
  shouldUpdate(_content: MessagingContent): boolean {
    return true;
  }

  update(): void {}

  /** Parts of the assistance to show, for strategies that create other strategies. */
  protected get parts(): readonly string[] {
    return this.#parts;
  }

  protected get messaging(): ComponentMessaging<Control> | undefined {
    return this.#messaging;
  }

  protected GetLauncher(): HTMLElement | null {
    return this.#messaging?._getLauncher() ?? null;
  }

  /** Elements that hold the value: one field, or the buttons of a set. */
  protected GetContentElement(): readonly HTMLElement[] {
    return this.#messaging?._getContentElement() ?? [];
  }

  protected GetComponent(): Control | undefined {
    return this.#messaging?._getComponent();
  }

  protected ShowMessages(): boolean {
    return this.#parts.includes('messages');
  }

  protected ShowConverterHint(): boolean {
    return this.#parts.includes('converterHint');
  }

  protected ShowValidatorHint(): boolean {
    return this.#parts.includes('validatorHint');
  }

  protected ShowTitle(): boolean {
    return this.#parts.includes('title') || this.#parts.includes('helpInstruction');
  }

  protected GetValidityState(): ComponentValidity | undefined {
    return this.#content.validityState;
  }

  protected GetMessages(): readonly MessageRecord[] {
    return this.GetValidityState()?.getMessages() ?? [];
  }

  protected GetMaxSeverity(): number {
    return this.GetValidityState()?.getMaxSeverity() ?? 0;
  }

  protected HasMessages(): boolean {
    return this.GetMessages().length > 0;
  }

  protected IsInvalid(): boolean {
    return this.GetValidityState()?.isInvalid() ?? false;
  }

  protected GetConverterHint(): readonly string[] {
    const { converterHint } = this.#content;
    return converterHint ? [converterHint] : [];
  }

  /** Requests the hints on the first call, because controls gather them only when needed. */
  protected GetValidatorHints(): readonly string[] {
    const control = this.GetComponent();
    if (control && !this.#hasRequestedHints) {
      this.#hasRequestedHints = true;
      this.#messaging?._setMessagingContent(control._getValidatorHintsMC());
      control._initAsyncValidatorMessagingHint();
    }
    return this.#content.validatorHint ?? [];
  }

  protected GetTitle(): string {
    return this.#content.title ?? '';
  }

  protected GenerateIdIfNeeded(element: Element): void {
    if (element.id) return;
    element.id = `kxms_${idCount}`;
    idCount += 1;
  }

  /** Makes screen readers read an element together with the field. */
  protected AddAriaDescribedByForInlineMessaging(node: Element): void {
    node.id ||= getUniqueId();
    for (const element of this.GetContentElement()) addIdReference(element, 'aria-describedby', node.id);
  }

  protected RemoveAriaDescribedByForInlineMessaging(node: Element): void {
    for (const element of this.GetContentElement()) removeIdReference(element, 'aria-describedby', node.id);
  }

  /** Adds a description to a custom element, which passes it on to its field. */
  protected AddDescribedByToElement(element: Element, id: string): void {
    addIdReference(element, 'described-by', id);
  }

  protected RemoveDescribedByFromElement(element: Element, id: string): void {
    removeIdReference(element, 'described-by', id);
  }

  get #content(): MessagingContent {
    return this.#messaging?._getMessagingContent() ?? {};
  }
}
