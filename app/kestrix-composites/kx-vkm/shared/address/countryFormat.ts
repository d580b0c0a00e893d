import { actions, state } from 'vkcore';
import { itemsOf, type Values } from '../../../../templates/record.ts';
import { getCollectionOfRows } from '../../../../templates/storeSlice.ts';

/** A part of an address in a country's format, with its label and the type of place that it contains. */
export interface AddressPart {
  readonly AttributeName: string;
  readonly AttributeLabel: string;
  readonly MandatoryFlag: boolean;
  readonly GeographyType: string | undefined;
  readonly GeographyLevel: number | undefined;
}

function readPart(item: Values): AddressPart {
  const { AttributeName, AttributeLabel, MandatoryFlag, GeographyType, GeographyLevel } = item;
  return {
    AttributeName: String(AttributeName ?? ''),
    AttributeLabel: String(AttributeLabel ?? ''),
    MandatoryFlag: MandatoryFlag === true,
    GeographyType: GeographyType ? String(GeographyType) : undefined,
    GeographyLevel: typeof GeographyLevel === 'number' ? GeographyLevel : undefined,
  };
}

const isSame = (one: readonly AddressPart[] | undefined, other: readonly AddressPart[]) =>
  JSON.stringify(one) === JSON.stringify(other);

/** Requests a country's address format, and reports it whenever it changes. */
export class CountryFormat {
  #requestedCountry: string | undefined;
  #reportedParts: readonly AddressPart[] | undefined;
  #unsubscribe: (() => void) | undefined;

  /** The listener receives an empty list if the format is unknown. */
  constructor(private readonly listener: (parts: readonly AddressPart[]) => void) {}

  get country(): string | undefined {
    return this.#requestedCountry;
  }

  /** Switches to another country. Answers for the previous one are ignored from now on. */
  follow(country: string): void {
    this.end();
    this.#requestedCountry = country;
    const key = `addressCountry-${country}`;
    const readEntry = (entry: state.State['detail'][string] | undefined) => {
      const [row] = getCollectionOfRows(entry?.data);
      const parts = itemsOf(row?.currentValues, 'AddressStyleFormatLayout').map(readPart);
      // If the server fails, the format that is stored on the device stays valid.
      if (parts.length > 0 || (state.isSettled(entry) && !this.#reportedParts)) this.#report(parts);
    };
    this.#unsubscribe = state.follow(({ detail }) => detail[key], readEntry);
    const request = { objectName: 'addressStyleFormats', row: { CountryCode: country }, isForApp: true };
    void state.store.dispatch(actions.fetchDetail(key, request));
  }

  end(): void {
    this.#unsubscribe?.();
    this.#unsubscribe = undefined;
    this.#reportedParts = undefined;
  }

  #report(parts: readonly AddressPart[]): void {
    if (isSame(this.#reportedParts, parts)) return;
    this.#reportedParts = parts;
    this.listener(parts);
  }
}
