import { util } from 'vkcore';
import type { FormField } from '../../layout/layoutField.ts';
import { isEmpty, type Values } from '../../templates/record.ts';

const numbers: readonly (string | undefined)[] = ['integer', 'number'];

/** Some attributes hold flags as texts: most "Y" and "N", a few "true" and "false". */
function toFlagText(isSet: boolean, held: unknown): string {
  if (held === 'true' || held === 'false') return String(isSet);
  return isSet ? 'Y' : 'N';
}

/**
 * Inputs tell of numbers as texts, and of flags by true and false. What is no number stays, so that the form can say so.
 * `held` is what the record has until now.
 */
export function toRecordValue(value: unknown, attributeType: string | undefined, held: unknown): unknown {
  if (typeof value === 'boolean' && attributeType === 'string') return toFlagText(value, held);
  if (value === '' && attributeType !== 'string') return null;
  if (typeof value !== 'string' || !numbers.includes(attributeType)) return value;
  return Number.isFinite(Number(value)) ? util.toExactNumber(value) : value;
}

/** An address in one line, and with "<BR>" between its lines. Callers have to show the lines as plain text. */
export function joinAddress(parts: readonly string[], address: Values) {
  const lines = parts
    .filter((part) => part !== 'AddressType')
    .map((part) => address[part])
    .filter((value) => !isEmpty(value));
  return { FormattedAddress: lines.join(', '), FormattedMultilineAddress: lines.join('<BR>') };
}

/** Inputs tell of a moment in the form of their own. */
const isSameMoment = (value: unknown, held: unknown) =>
  typeof value === 'string' &&
  typeof held === 'string' &&
  [value, held].every((text) => /^\d{4}-\d\d-\d\dT/.test(text)) &&
  Date.parse(value) === Date.parse(held);

/** What a field showed when it was filled, and the record's value that this stands for. */
interface Origin {
  readonly shown: unknown;
  readonly held: unknown;
}

/** Remembers what the record had, so that a change which the user takes back is none. */
export class FormOrigins {
  readonly #origins = new Map<FormField, Origin>();

  learn(field: FormField, held: unknown): void {
    this.#origins.set(field, { shown: field.value.peek(), held });
  }

  heldBy(field: FormField): unknown {
    return this.#origins.get(field)?.held;
  }

  restore(field: FormField, value: unknown): unknown {
    const origin = this.#origins.get(field);
    if (!origin) return value;
    const { shown, held } = origin;
    const isSame =
      Object.is(value, shown) ||
      Object.is(value, held) ||
      isSameMoment(value, held) ||
      (isEmpty(value) && isEmpty(held));
    return isSame ? held : value;
  }
}
