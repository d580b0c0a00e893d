import { actions, state, util } from 'vkcore';
import { itemsOf, type Values } from '../../../../templates/record.ts';
import { getCollectionOfRows } from '../../../../templates/storeSlice.ts';

/** What one part of an address is called in a country, and which kind of place it names. */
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

/** Asks how a country writes its addresses, and tells it as often as the answer changes. */
export class CountryFormat {
  #country: string | undefined;
  #told: readonly AddressPart[] | undefined;
  #stop: (() => void) | undefined;

  /** The listener gets no parts where nobody can say. */
  constructor(private readonly listener: (parts: readonly AddressPart[]) => void) {}

  get country(): string | undefined {
    return this.#country;
  }

  /** From now on, answers for other countries mean nothing. */
  follow(country: string): void {
    this.end();
    this.#country = country;
    if (!util.Utility.isOnline()) {
      this.#tell([]);
      return;
    }
    const key = `addressCountry-${country}`;
    const read = (entry: state.State['detail'][string] | undefined) => {
      const [row] = getCollectionOfRows(entry?.data);
      const parts = itemsOf(row?.currentValues, 'AddressStyleFormatLayout').map(readPart);
      // A server that fails takes back nothing that the device knows.
      if (parts.length > 0 || (state.isSettled(entry) && !this.#told)) this.#tell(parts);
    };
    this.#stop = state.follow(({ detail }) => detail[key], read);
    const request = { objectName: 'addressStyleFormats', row: { CountryCode: country }, isForApp: true };
    void state.store.dispatch(actions.fetchDetail(key, request));
  }

  end(): void {
    this.#stop?.();
    this.#stop = undefined;
    this.#told = undefined;
  }

  #tell(parts: readonly AddressPart[]): void {
    if (isSame(this.#told, parts)) return;
    this.#told = parts;
    this.listener(parts);
  }
}
