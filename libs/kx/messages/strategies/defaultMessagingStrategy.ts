/*
 * Reflects the validity state on the control as CSS classes and aria-invalid, on each update, and
 * removes both on deactivation.
 */
import { Message } from '../../locale/message.ts';
import { MessagingStrategy } from './messagingStrategy.ts';

/** Shows no text, but marks controls that are invalid or have warnings. */
export class DefaultMessagingStrategy extends MessagingStrategy {
  override update(): void {
    if (!this.GetLauncher()) return;
    const isInvalid = this.IsInvalid();
    // An invalid control never gets the warning class as well.
    const hasWarning = !isInvalid && this.GetMaxSeverity() === Message.SEVERITY_LEVEL.WARNING;
    this.#mark(isInvalid, hasWarning);
    for (const element of this.GetContentElement()) element.ariaInvalid = String(isInvalid);
  }

  override deactivate(): void {
    this.#mark(false, false);
    // Null removes the attribute, whereas an update with valid content writes "false".
    for (const element of this.GetContentElement()) element.ariaInvalid = null;
    super.deactivate();
  }

  #mark(isInvalid: boolean, hasWarning: boolean): void {
    const classes = this.GetComponent()?.widget().classList;
    classes?.toggle('kx-invalid', isInvalid);
    classes?.toggle('kx-warning', hasWarning);
  }
}
