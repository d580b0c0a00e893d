import { isEmpty, type Values } from '../../templates/record.ts';

/** An address in one line, and with "<BR>" between its lines. Callers have to show the lines as plain text. */
export function joinAddress(parts: readonly string[], address: Values) {
  const lines = parts
    .filter((part) => part !== 'AddressType')
    .map((part) => address[part])
    .filter((value) => !isEmpty(value));
  return { FormattedAddress: lines.join(', '), FormattedMultilineAddress: lines.join('<BR>') };
}
