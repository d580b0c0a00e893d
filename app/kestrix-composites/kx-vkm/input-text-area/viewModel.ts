import type { ViewModelContext } from 'kxs/kxcomposite';
import { type Observable, observable, unwrap, watch } from 'kxs/kxobservable';
import { decodeBase64, encodeBase64 } from '../../../shell/formatting/base64.ts';
import { type ControlEvent, type FieldProperties, isByUser, TypedInput } from '../shared/field/index.ts';

const defaultRows = 3;

/** Otherwise, the draft of a form wouldn't contain a text that the user is still typing. */
const maxWait = 1000;

export class InputTextAreaViewModel extends TypedInput {
  /** Decoded text of an attachment. */
  readonly #text = observable<unknown>('');
  /**
   * The user's latest text, encoded. It must not be written back into the field, where the user may still be typing.
   */
  #encodedText: string | undefined;
  #stopFollowing: (() => void) | undefined;

  constructor(context: ViewModelContext<FieldProperties>) {
    super(context, maxWait);
  }

  get isAttachment(): boolean {
    return unwrap(this.item.type) === 'attachment';
  }

  get text(): Observable<unknown> {
    return this.isAttachment ? this.#text : this.item.value;
  }

  get rows(): number {
    return (!this.isAttachment && this.item.noOfLines) || defaultRows;
  }

  connected(): void {
    if (!this.isAttachment) return;
    this.#stopFollowing = watch(() => {
      const value = this.item.value.value;
      if (value === this.#encodedText) return;
      this.#encodedText = undefined;
      this.#text.value = this.decode(String(value ?? ''));
    });
  }

  override disconnected(): void {
    super.disconnected();
    this.#stopFollowing?.();
  }

  /** Half of a surrogate pair can't be encoded, so such a text stays unchanged. */
  encode(text: string): string {
    return /\p{Surrogate}/u.test(text) ? text : encodeBase64(text.trim());
  }

  decode(value: string): string {
    return decodeBase64(value);
  }

  protected override report(event: ControlEvent, text: unknown): void {
    if (!this.isAttachment || !isByUser(event)) {
      super.report(event, text);
      return;
    }
    this.#encodedText = this.encode(String(text ?? ''));
    this.item.value.value = this.#encodedText;
    super.report(event, this.#encodedText);
  }
}
