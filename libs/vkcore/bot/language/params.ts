import { isLongNumber } from 'platform';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { Row } from '../../model/row.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { decodeBase64 } from '../../stores/base64.ts';
import { toInstant } from '../../util/dates.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import { findEntityMapping, loadEntityMap, type ParamTemplate } from './entityMap.ts';
import { matchLOVValue } from './lovs.ts';
import { removePhraseFromSentence } from './phrases.ts';

const withChild = (attribute: string, child: string | undefined) => (child ? `${child}.${attribute}` : attribute);

async function findValue(resource: string, template: ParamTemplate, text: string, child?: string): Promise<unknown> {
  if (template.defaultValue !== undefined) return template.defaultValue;
  const path = withChild(template.attribute, child);
  const attribute = (await MetadataProvider.getInstance()).findType(resource)?.getAttribute(path);
  if (attribute?.lov) return matchLOVValue(resource, text, path);
  return attribute?.type === 'string' ? text : undefined;
}

/** Returns conditions that search for free text in the attributes where a type can contain it. */
export async function getDefaultDynamicParams(
  resource: string,
  text: string,
  child?: string,
): Promise<BotQueryParam[]> {
  const mapping = findEntityMapping('default', resource, await loadEntityMap(), child);
  const params = await Promise.all(
    (mapping?.params ?? []).map(async (template) => {
      const value = await findValue(resource, template, text, child);
      const path = template.defaultValue === undefined ? withChild(template.attribute, child) : template.attribute;
      return value === undefined ? [] : [new BotQueryParam(path, template.operator, value)];
    }),
  );
  return params.flat();
}

/** Replaces the request's conditions with those of the first word that has any. Returns the rest of the text. */
export async function processDynamicParamsEachWordForChild(text: string, request: BotQueryRequest): Promise<string> {
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const params = await getDefaultDynamicParams(request.resource ?? '', word, request.child);
    if (params.length === 0) continue;
    request.params = params;
    return removePhraseFromSentence(text, word);
  }
  return text;
}

export async function getCommunicationEntityDefaultParams(
  resource: string,
  communication: string,
  child?: string,
): Promise<BotQueryParam[]> {
  const templates = findEntityMapping(communication, resource, await loadEntityMap(), child)?.params ?? [];
  return templates
    .filter(({ defaultValue }) => defaultValue !== undefined)
    .map(
      ({ attribute, operator, defaultValue }) => new BotQueryParam(withChild(attribute, child), operator, defaultValue),
    );
}

/**
 * Returns the conditions that a list with the given conditions has in addition, although the user doesn't say them. Set
 * `isRelated` for lists such as "her tasks".
 */
export async function getImpliedParams(
  resource: string,
  params: readonly BotQueryParam[],
  isRelated = false,
): Promise<readonly BotQueryParam[]> {
  const conditions = (await loadEntityMap()).entityAttributeMapping[resource]?.impliedConditions ?? [];
  // "Before February" still leaves out what is over, unless that's in the past.
  const isOpenStart = (param: BotQueryParam) => param.operator.startsWith('lt') && !isPast(param);
  const isPast = ({ value }: BotQueryParam) => toInstant(String(value).split('::').at(-1)) < startOfToday();
  return conditions
    .filter(({ isForRelated }) => isForRelated || !isRelated)
    .filter(({ attribute, unless = [], unlessPast = [] }) =>
      params.every(
        (param) =>
          param.id !== attribute &&
          !(unless.includes(param.id) && !isOpenStart(param)) &&
          !(unlessPast.includes(param.id) && isPast(param)),
      ),
    )
    .map(({ attribute, operator, defaultValue }) => new BotQueryParam(attribute, operator, defaultValue));
}

/** Whether a record meets implied conditions, such as those of open deals. */
export const meetsImplied = (row: Row, params: readonly BotQueryParam[]): boolean =>
  params.every(({ id, value }) =>
    String(value)
      .split(',')
      .includes(String(row.get(id))),
  );

const startOfToday = () => new Date().setHours(0, 0, 0, 0);

/** Returns the conditions that all searches of a type have. */
export const getTypeConditions = async (resource: string): Promise<readonly BotQueryParam[]> =>
  ((await loadEntityMap()).entityAttributeMapping[resource]?.conditions ?? []).map(
    ({ attribute, operator, defaultValue }) => new BotQueryParam(attribute, operator, defaultValue),
  );

const activityFunctionCodes: Readonly<Record<string, string>> = {
  tasks: 'TASK',
  appointments: 'APPOINTMENT',
  callReports: 'CALLREPORT',
};

/**
 * Adds a condition for the kind of activity, because all kinds share one collection. Also limits appointments to the
 * user's own, and tasks if the user hasn't named a person.
 */
export function addActivityParams(
  resource: string,
  params: readonly BotQueryParam[] = [],
  isPersonResolved = false,
): readonly BotQueryParam[] {
  const has = (id: string) => params.some((param) => param.id === id);
  const isLimitedToUser = resource === 'appointments' || (resource === 'tasks' && !isPersonResolved);
  const code = activityFunctionCodes[resource];
  return [
    ...params,
    ...(isLimitedToUser && !has('RecordSet') ? [new BotQueryParam('RecordSet', 'equals', 'RECORDS_RESOURCE')] : []),
    ...(code && !has('ActivityFunctionCode') ? [new BotQueryParam('ActivityFunctionCode', 'equals', code)] : []),
  ];
}

const invalidValueError = (cause?: unknown) =>
  new VKCoreError(VKCoreErrorCode.BOT_INVALID_ATTRIBUTE_VALUE, 'Invalid data type', cause);

function toNumber(value: unknown, parse: (text: string) => number): number | string {
  const text = String(value).trim();
  // Long numbers are record keys, and would be rounded.
  if (isLongNumber(text)) return text;
  const number = parse(text);
  if (Number.isNaN(number)) throw invalidValueError();
  return number;
}

function toBase64(text: string): string {
  return btoa(String.fromCodePoint(...new TextEncoder().encode(text)));
}

/** Converts the user's input to the format in which the attribute stores it. */
export function formatData(type: TypeDefinition | undefined, attribute: string, value: unknown): unknown {
  switch (type?.getAttribute(attribute)?.type) {
    case 'integer':
      return toNumber(value, (text) => Number.parseInt(text, 10));
    case 'number':
      return toNumber(value, Number.parseFloat);
    case 'attachment':
      return toBase64(String(value));
    default:
      return value;
  }
}

/** Converts a stored value back to the user's input. */
export function readData(type: TypeDefinition | undefined, attribute: string, value: unknown): unknown {
  if (type?.getAttribute(attribute)?.type !== 'attachment' || typeof value !== 'string') return value;
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(decodeBase64(value));
  } catch {
    return value;
  }
}

const phoneNumberFields = [
  'formattedmobilenumber',
  'formattedworkphonenumber',
  'mobilenumber',
  'phonenumber',
  'workphonenumber',
];

export function isPhoneNumberField(attribute: string): boolean {
  const name = attribute.toLowerCase();
  return /mobilenumber|phonenumber/.test(name) && (phoneNumberFields.includes(name) || name.endsWith('_c'));
}
