import type { ComponentMessaging } from './componentMessaging.ts';
import type { MessagingContent } from './messagingContent.ts';
import { MessagingStrategy } from './messagingStrategy.ts';

/** Shows the hint of the converter where the value will stand. */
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
    // The control has to know that this is no placeholder of the page.
    this.GetComponent()?.writeOption('placeholder', hint, { _context: { internalMessagingSet: true } });
  }
}
