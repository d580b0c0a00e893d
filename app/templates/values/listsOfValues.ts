import type { LayoutField, ListPlan } from '../../layout/layoutField.ts';
import { isEmpty, isValues, type Values } from '../record.ts';

/** The lists of one object type, as the store has them: by attribute path, with "_" and the parent's value behind it. */
export type LovSlices = Readonly<Record<string, LovSlice | undefined>>;

interface LovSlice {
  readonly data?: readonly Values[] | undefined;
  readonly isLoading?: boolean;
  /** Leaves out codes, since their texts are on the way. Screens that set it have to fill their fields again. */
  readonly isAwaited?: boolean;
}

/** The lists for a screen that fills its fields again when a list has come, or will not come. */
export const awaitTexts = (slices: LovSlices = {}): LovSlices =>
  Object.fromEntries(
    Object.entries(slices).map(([path, slice]) => [
      path,
      slice?.isLoading && !slice.data ? { ...slice, isAwaited: true } : slice,
    ]),
  );

type LovField = Pick<LayoutField, 'name'> & ListPlan;

/** Under which names the entries of a field's list hold the code, and what people read. */
export const columnsOf = ({ lookupAttribute = 'LookupCode', meaningAttribute = 'Meaning' }: ListPlan) => ({
  code: lookupAttribute,
  meaning: meaningAttribute,
});

/** The record whose codes are to be read. */
export interface CodeOwner {
  readonly values: Values;
  readonly childName?: string | undefined;
  /** The record as the search service sent it, with texts beside its codes. */
  readonly found?: Values | null | undefined;
}

const pathOf = ({ name }: LovField, { childName }: CodeOwner) => (childName ? `${childName}.${name}` : name);

/** Where the store has the list that belongs to the owner's value in another field. Undefined where none does. */
export function dependentKeyOf(field: LovField, owner: CodeOwner): string | undefined {
  const parentValue = field.parentLovName && owner.values[field.parentLovName];
  return isEmpty(parentValue) ? undefined : `${pathOf(field, owner)}_${parentValue}`;
}

/** The search service's own text for what no list explains. */
function findLocalized(field: LovField, value: unknown, { values, found }: CodeOwner): unknown {
  const text = found?.[`${field.name}_localizedValue`];
  if (text || !found || field.name !== 'SalesStageId' || !isValues(values.SalesStage)) return text;
  const { StgId, StgOrderEnum_localizedValue } = values.SalesStage;
  return String(StgId) === String(isValues(value) ? value.StgId : value) ? StgOrderEnum_localizedValue : undefined;
}

/** Looks up what codes mean. Made for one fill of many records, it reads each list once. */
export class ListsOfValues {
  readonly #meanings = new Map<readonly Values[], ReadonlyMap<string, unknown>>();

  constructor(private readonly slices: LovSlices | undefined) {}

  /** The list to choose from. One that depends on another field's value goes first. */
  find(field: LovField, owner: CodeOwner): readonly Values[] | undefined {
    const key = dependentKeyOf(field, owner);
    const dependent = key === undefined ? undefined : this.slices?.[key];
    return (dependent ?? this.slices?.[pathOf(field, owner)])?.data;
  }

  /** A text may hold several codes. One without a meaning stays as it is, and so does a name with a comma in it. */
  read(field: LovField, value: unknown, owner: CodeOwner): unknown {
    if (isEmpty(value)) return null;
    if (!this.slices) return value;
    const list = this.find(field, owner);
    const meanings = this.#read(field, list);
    const codes = typeof value === 'string' && !meanings?.has(value) ? value.split(',') : [value];
    const texts = codes.map((code) => meanings?.get(String(code)) ?? undefined);
    const localized = texts.includes(undefined) && findLocalized(field, value, owner);
    if (localized) return localized;
    if (texts.some((text) => text !== undefined)) {
      return codes.length === 1 ? texts[0] : codes.map((code, at) => texts[at] ?? code).join(', ');
    }
    return isValues(value) || (!list && this.#isAwaited(field, owner)) ? '' : value;
  }

  #isAwaited(field: LovField, owner: CodeOwner): boolean {
    const keys = [pathOf(field, owner), dependentKeyOf(field, owner)];
    return keys.some((key) => key !== undefined && this.slices?.[key]?.isAwaited);
  }

  #read(field: LovField, list: readonly Values[] | undefined): ReadonlyMap<string, unknown> | undefined {
    if (!list) return undefined;
    const known = this.#meanings.get(list);
    if (known) return known;
    const { code, meaning } = columnsOf(field);
    const meanings = new Map(list.map((entry) => [String(entry[code]), entry[meaning]]));
    this.#meanings.set(list, meanings);
    return meanings;
  }
}

/** For records from outside, which have no codes. */
export const noLists = /* @__PURE__ */ new ListsOfValues(undefined);

type Test = (entry: Values) => boolean;
const hasCode =
  (...codes: readonly string[]): Test =>
  ({ LookupCode }) =>
    codes.includes(String(LookupCode));
const isDealAddress: Test = ({ Tag }) => Tag === 'DEAL_HAVEN';

/** Not all that the server lists may be chosen in a form. */
const offered: Readonly<Record<string, Readonly<Record<string, Test | undefined>> | undefined>> = {
  serviceRequests: {
    ChannelTypeCd: ({ InteractiveFlag }) => InteractiveFlag === true,
    StatusCd: ({ ParentLookupCode }) => ParentLookupCode !== 'CRV_WQP_CLOSED',
  },
  accounts: { AddressType: isDealAddress },
  contacts: { AddressType: isDealAddress },
  conversationMessages: { MessageTypeCd: hasCode('CRV_WQP_INBOUND', 'CRV_WQP_OUTBOUND') },
  wrapUps: { ParticipantTypeCd: hasCode('CRV_WQP_CONTACT', 'CRV_WQP_RESOURCE') },
};

export function keepOffered(objectType: string, fieldName: string, list: readonly Values[]): readonly Values[] {
  const test = offered[objectType]?.[fieldName];
  return test ? list.filter(test) : list;
}
