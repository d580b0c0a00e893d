import type { ComponentMessaging } from './componentMessaging.ts';
import type { MessagingContent } from './messagingContent.ts';
import { MessagingStrategy } from './messagingStrategy.ts';

/** Shows the converter's hint as the placeholder of the control. */
export class PlaceholderMessagingStrategy extends MessagingStrategy {
  override activate(messaging: ComponentMessaging): void {
    super.activate(messaging);
    this.#show();
  }

  override reactivate(parts: readonly string[]): void {
    super.reactivate(parts);
    this.#show();
  }

  override shouldUpdate(content: MessagingContent): boolean {
    return 'converterHint' in content;
  }

  override update(): void {
    super.update();
    this.#show();
  }

  #show(): void {
    const [hint] = this.GetConverterHint();
    if (!hint || !this.ShowConverterHint() || !this.GetLauncher()) return;
    // Lets the control distinguish this placeholder from one that the application has set.
    this.GetComponent()?.writeOption('placeholder', hint, { _context: { internalMessagingSet: true } });
  }
}
