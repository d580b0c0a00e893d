import { ValidatorError } from '../errors.ts';
import { messageText } from './messageText.ts';

type LimitSide = 'min' | 'max';

/** Texts of the application. They can contain "{min}", "{max}" and, in messages, "{value}". */
export interface LimitTexts<Underflow extends string = 'rangeUnderflow', Overflow extends string = 'rangeOverflow'> {
  readonly hint?: { readonly [when in LimitSide | 'inRange']?: string | null } | null;
  readonly messageSummary?: { readonly [when in Underflow | Overflow]?: string | null } | null;
  readonly messageDetail?: { readonly [when in Underflow | Overflow]?: string | null } | null;
}

/** Both limits, formatted for the user. */
type Limits = Readonly<Partial<Record<LimitSide, string | undefined>>>;

/** `group` is the key of the framework's own texts, below "kx-validator". */
export function limitHint(group: string, texts: LimitTexts<string, string>, { min, max }: Limits): string | null {
  const when = min === undefined ? 'max' : max === undefined ? 'min' : 'inRange';
  if (min === undefined && max === undefined) return null;
  return messageText(texts.hint?.[when], `kx-validator.${group}.hint.${when}`, { min, max });
}

export function limitError<When extends string>(
  group: string,
  texts: LimitTexts<When, When>,
  when: When,
  parameters: Limits & { readonly value: string },
): ValidatorError {
  return new ValidatorError(
    messageText(texts.messageSummary?.[when], `kx-validator.${group}.messageSummary.${when}`, parameters),
    messageText(texts.messageDetail?.[when], `kx-validator.${group}.messageDetail.${when}`, parameters),
  );
}
