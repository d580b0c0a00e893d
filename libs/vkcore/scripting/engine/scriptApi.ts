/*
 * Declares what a script can reach: the global functions, and a list that pairs each shareable
 * class or object with the method names that may be called on it. For each run, `ScriptRunner`
 * shares a new `ScriptFunctions` and passes the method lists to the sandbox as `kinds`.
 * `SharedObjects` checks every call against the same list. The position of an entry is the `kind`
 * number in each reference, so both sides depend on the same order. A result reaches the script as
 * an object with methods only if an entry accepts it. Otherwise it is sent as plain JSON data.
 */
import { Constants } from '../../constants/index.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import { DeviceInfoCollector } from '../../device/deviceInfoCollector.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { isObject } from '../../runtime/isObject.ts';
import { EntityFieldMappingWrapper } from '../api/entityFieldMappingWrapper.ts';
import { EntityMappingHelper } from '../api/entityMappingHelper.ts';
import { ScriptChildRowWrapper } from '../api/scriptChildRowWrapper.ts';
import { ScriptFieldContext } from '../api/scriptFieldContext.ts';
import { ScriptLovAccess } from '../api/scriptLovAccess.ts';
import { ScriptNewRow } from '../api/scriptNewRow.ts';
import { ScriptMessage, ScriptOutcome } from '../api/scriptOutcome.ts';
import { ScriptOutcomeBuilder } from '../api/scriptOutcomeBuilder.ts';
import { ScriptQuery } from '../api/scriptQuery.ts';
import { ScriptRowWrapper } from '../api/scriptRowWrapper.ts';
import { UserPreferencesWrapper } from '../api/userPreferencesWrapper.ts';
import { instancesOf, kindOf, type SharedKind } from './sharedObjects.ts';

/** The functions that all scripts can call. */
export class ScriptFunctions {
  /**
   * Empty until `nameFeatures` is called, so `query` then takes each name as an object type. Every
   * run has its own instance, so the names of one script don't carry over to the next.
   */
  #features: Readonly<Record<string, unknown>> = {};

  /**
   * Scripts can't read `context` through this object, because they can only call the methods
   * listed in `scriptApi`.
   */
  constructor(readonly context: ScriptFieldContext) {}

  /**
   * Called at the beginning of downloaded scripts. Sets the object types of features, so that `query` also accepts the
   * names of features.
   */
  nameFeatures(features: unknown): void {
    // Ignores anything that isn't an object. A second call replaces all earlier names instead of
    // adding to them.
    if (isObject(features)) this.#features = features;
  }

  query(name: string): Promise<ScriptQuery> {
    // `Object.hasOwn` prevents inherited members such as "toString" from being taken for features.
    // After `nameFeatures({ Boats: 'deals' })`, `query('Boats')` uses "deals", while
    // `query('leads')` finds no entry and uses "leads" unchanged.
    const resource = Object.hasOwn(this.#features, name) ? String(this.#features[name]) : name;
    return this.queryWithParameters(resource);
  }

  /** Uses the type's query "default", or its first one that the device can evaluate. */
  async queryWithParameters(resource: string, values?: Readonly<Record<string, unknown>>): Promise<ScriptQuery> {
    const { queries } = await getShapedDefinition(resource, Constants.LIST_VIEW);
    // A query named "default" is taken without asking `isQuery`. The other queries are tried in
    // the order of the map, and the first suitable one is used.
    const query = queries.get('default') ?? [...queries.values()].find((candidate) => candidate.isQuery());
    // `SharedObjects.answer` turns this rejection into an error answer with the same message, so
    // it doesn't end the run on the page's side.
    if (!query) throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, `There is no query for ${resource}`);
    return new ScriptQuery(resource, query, values, this.context);
  }

  getLovDataProvider(): ScriptLovAccess {
    return new ScriptLovAccess(this.context);
  }

  getDeviceInformation(): DeviceInfoCollector {
    return DeviceInfoCollector.getInstance();
  }

  getUserPreferences(): UserPreferencesWrapper {
    return new UserPreferencesWrapper();
  }

  /**
   * Scripts call this like a function, so it bears the name of the class that it creates. The
   * first argument only keeps the position of `row`: the context of the current run is used
   * instead. A `row` that isn't a `ScriptRowWrapper`, such as plain data, counts as absent.
   */
  ScriptNewRow(_context: unknown, row: unknown): ScriptNewRow {
    return new ScriptNewRow(this.context, row instanceof ScriptRowWrapper ? row : undefined);
  }
}

/**
 * Used for both rows and child rows. `as const` keeps the literal names, so the compiler can check
 * that both classes have each of these methods.
 */
const fieldMethods = [
  'getKey',
  'getColumn',
  'setColumn',
  'getOriginalValues',
  'isNew',
  'getResourceName',
  'setColumnMandatory',
  'setColumnUpdatable',
  'setColumnVisible',
  'setColumnDisplayType',
  'disableAction',
] as const;

/** Everything that scripts can access. */
export const scriptApi: readonly SharedKind[] = [
  instancesOf(ScriptFunctions, [
    'nameFeatures',
    'query',
    'queryWithParameters',
    'getLovDataProvider',
    'getDeviceInformation',
    'getUserPreferences',
    'ScriptNewRow',
  ]),
  instancesOf(ScriptRowWrapper, [...fieldMethods, 'addNewChildRow', 'removeChildRow', 'createSnapshot']),
  instancesOf(ScriptChildRowWrapper, fieldMethods),
  instancesOf(ScriptFieldContext, ['getResource', 'getAttribute', 'getChildIndex', 'getChildName']),
  instancesOf(ScriptOutcomeBuilder, [
    'setModifiedObject',
    'setModifiedProperty',
    'setMessage',
    'setErrorMessage',
    'setOutcomeQualifier',
    'getScriptOutcome',
  ]),
  instancesOf(ScriptOutcome, ['getOutcomeMessages', 'getResultAction']),
  instancesOf(ScriptMessage, [
    'getType',
    'setType',
    'getResourceBundleKey',
    'setResourceBundleKey',
    'getMessage',
    'setMessage',
    'getEventName',
    'setEventName',
    'getResource',
    'setResource',
    'getAttribute',
    'setAttribute',
    'getMessageId',
    'setMessageId',
  ]),
  instancesOf(ScriptQuery, ['getParameters', 'setParameters', 'addDynamicParam', 'execute']),
  instancesOf(ScriptNewRow, ['createNewRow']),
  instancesOf(ScriptLovAccess, [
    'getLovData',
    'getLovDataForResource',
    'getLovByUrl',
    'getLovDataFromState',
    'getLovStateAttribute',
  ]),
  instancesOf(DeviceInfoCollector, [
    'getOs',
    'getPlatform',
    'getVersion',
    'getModel',
    'isDeviceOnline',
    'getCurrentPosition',
  ]),
  instancesOf(UserPreferencesWrapper, ['getDefaultBU']),
  instancesOf(EntityFieldMappingWrapper, ['getMappingForResource']),
  kindOf((value): value is typeof EntityFieldMappingWrapper => value === EntityFieldMappingWrapper, ['getInstance']),
  kindOf(
    (value): value is typeof EntityMappingHelper => value === EntityMappingHelper,
    ['applyEntityMappings', 'clone'],
  ),
];
