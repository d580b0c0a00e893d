import type { LayoutField, ListPlan } from '../../layout/layoutField.ts';
import { isEmpty, isValues, noChoice, type Values } from '../record.ts';

/**
 * Lists of values of one object type, as in the store. The key is the attribute's path, followed by "_" and the
 * parent's value if the list depends on one.
 */
export type LovSlices = Readonly<Record<string, LovSlice | undefined>>;

interface LovSlice {
  readonly data?: readonly Values[] | undefined;
  readonly isLoading?: boolean;
  /**
   * True if codes are hidden until their texts arrive. Screens that set this must fill their fields again afterwards.
   */
  readonly isAwaited?: boolean;
}

/**
 * Marks lists that are still loading. Only for screens that fill their fields again when a list has arrived or failed.
 */
export const markLoadingLists = (slices: LovSlices = {}): LovSlices =>
  Object.fromEntries(
    Object.entries(slices).map(([path, slice]) => [
      path,
      slice?.isLoading && !slice.data ? { ...slice, isAwaited: true } : slice,
    ]),
  );

type LovField = Pick<LayoutField, 'name'> & ListPlan;

/** Returns the names of the properties that contain the code and the displayed text in a list's entries. */
export const columnsOf = ({ lookupAttribute = 'LookupCode', meaningAttribute = 'Meaning' }: ListPlan) => ({
  code: lookupAttribute,
  meaning: meaningAttribute,
});

/** Record whose codes are looked up. */
export interface CodeOwner {
  readonly values: Values;
  readonly childName?: string | undefined;
  /** The record as sent by the search service, which includes texts for its codes. */
  readonly searchResult?: Values | null | undefined;
}

const pathOf = ({ name }: LovField, { childName }: CodeOwner) => (childName ? `${childName}.${name}` : name);

/**
 * Returns the store's key of the list that depends on the owner's value in another field. Undefined if there's no such
 * value.
 */
export function dependentKeyOf(field: LovField, owner: CodeOwner): string | undefined {
  const parentValue = field.parentLovName && owner.values[field.parentLovName];
  return isEmpty(parentValue) ? undefined : `${pathOf(field, owner)}_${parentValue}`;
}

/** Returns the search service's text for a code that no list explains. */
function findLocalized(field: LovField, value: unknown, { values, searchResult }: CodeOwner): unknown {
  const text = searchResult?.[`${field.name}_localizedValue`];
  if (text || !searchResult || field.name !== 'SalesStageId' || !isValues(values.SalesStage)) return text;
  const { StgId, StgOrderEnum_localizedValue } = values.SalesStage;
  return String(StgId) === String(isValues(value) ? value.StgId : value) ? StgOrderEnum_localizedValue : undefined;
}

/** Looks up the meanings of codes. Create one for each batch of records, since it reads each list only once. */
export class ListsOfValues {
  readonly #meanings = new Map<readonly Values[], ReadonlyMap<string, unknown>>();

  constructor(private readonly slices: LovSlices | undefined) {}

  /** Returns a field's list. One that depends on another field's value takes precedence. */
  find(field: LovField, owner: CodeOwner): readonly Values[] | undefined {
    const key = dependentKeyOf(field, owner);
    const dependent = key === undefined ? undefined : this.slices?.[key];
    return (dependent ?? this.slices?.[pathOf(field, owner)])?.data;
  }

  /**
   * Returns the meaning of a code, or of several codes separated by commas. Values without a meaning stay unchanged,
   * such as names that contain a comma.
   */
  read(field: LovField, value: unknown, owner: CodeOwner): unknown {
    if (isEmpty(value)) return null;
    if (!this.slices) return value;
    const list = this.find(field, owner);
    const meanings = this.#readMeanings(field, list);
    const codes = typeof value === 'string' && !meanings?.has(value) ? value.split(',') : [value];
    const texts = codes.map((code) => meanings?.get(String(code)) ?? undefined);
    const localized = texts.includes(undefined) && findLocalized(field, value, owner);
    if (localized) return localized;
    if (texts.some((text) => text !== undefined)) {
      return codes.length === 1 ? texts[0] : codes.map((code, at) => texts[at] ?? code).join(', ');
    }
    // Pending changes contain this code until the server has cleared the value.
    if (value === noChoice) return '';
    return isValues(value) || (!list && (field.hidesUnknownCodes || this.#isAwaited(field, owner))) ? '' : value;
  }

  #isAwaited(field: LovField, owner: CodeOwner): boolean {
    const keys = [pathOf(field, owner), dependentKeyOf(field, owner)];
    return keys.some((key) => key !== undefined && this.slices?.[key]?.isAwaited);
  }

  #readMeanings(field: LovField, list: readonly Values[] | undefined): ReadonlyMap<string, unknown> | undefined {
    if (!list) return undefined;
    const knownMeanings = this.#meanings.get(list);
    if (knownMeanings) return knownMeanings;
    const { code, meaning } = columnsOf(field);
    const meanings = new Map(list.map((entry) => [String(entry[code]), entry[meaning]]));
    this.#meanings.set(list, meanings);
    return meanings;
  }
}

/** For records from outside services, which have no codes. */
export const noLists = /* @__PURE__ */ new ListsOfValues(undefined);

type Condition = (entry: Values) => boolean;
const hasCode =
  (...codes: readonly string[]): Condition =>
  ({ LookupCode }) =>
    codes.includes(String(LookupCode));
const isDealAddress: Condition = ({ Tag }) => Tag === 'DEAL_HAVEN';

/** Conditions that a list's entries must meet to be offered in forms. The server's lists contain more. */
const conditions: Readonly<Record<string, Readonly<Record<string, Condition | undefined>> | undefined>> = {
  serviceRequests: {
    ChannelTypeCd: ({ InteractiveFlag }) => InteractiveFlag === true,
    StatusCd: ({ ParentLookupCode }) => ParentLookupCode !== 'CRV_WQP_CLOSED',
  },
  accounts: { AddressType: isDealAddress },
  contacts: { AddressType: isDealAddress },
  conversationMessages: { MessageTypeCd: hasCode('CRV_WQP_INBOUND', 'CRV_WQP_OUTBOUND') },
  wrapUps: { ParticipantTypeCd: hasCode('CRV_WQP_CONTACT', 'CRV_WQP_RESOURCE') },
};

export function keepAllowed(objectType: string, fieldName: string, list: readonly Values[]): readonly Values[] {
  const isAllowed = conditions[objectType]?.[fieldName];
  return isAllowed ? list.filter(isAllowed) : list;
}
