import { actions, state, util } from 'vkcore';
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
  #country: string | undefined;
  #reported: readonly AddressPart[] | undefined;
  #stop: (() => void) | undefined;

  /** The listener receives an empty list if the format is unknown. */
  constructor(private readonly listener: (parts: readonly AddressPart[]) => void) {}

  get country(): string | undefined {
    return this.#country;
  }

  /** Answers for other countries are ignored from now on. */
  follow(country: string): void {
    this.end();
    this.#country = country;
    if (!util.Utility.isOnline()) {
      this.#report([]);
      return;
    }
    const key = `addressCountry-${country}`;
    const read = (entry: state.State['detail'][string] | undefined) => {
      const [row] = getCollectionOfRows(entry?.data);
      const parts = itemsOf(row?.currentValues, 'AddressStyleFormatLayout').map(readPart);
      // If the server fails, the format that the device knows stays valid.
      if (parts.length > 0 || (state.isSettled(entry) && !this.#reported)) this.#report(parts);
    };
    this.#stop = state.follow(({ detail }) => detail[key], read);
    const request = { objectName: 'addressStyleFormats', row: { CountryCode: country }, isForApp: true };
    void state.store.dispatch(actions.fetchDetail(key, request));
  }

  end(): void {
    this.#stop?.();
    this.#stop = undefined;
    this.#reported = undefined;
  }

  #report(parts: readonly AddressPart[]): void {
    if (isSame(this.#reported, parts)) return;
    this.#reported = parts;
    this.listener(parts);
  }
}
