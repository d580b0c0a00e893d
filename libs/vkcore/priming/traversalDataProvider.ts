import { Constants } from '../constants/index.ts';
import { DataManager } from '../data/manager/dataManager.ts';
import type { TraversalEntity } from '../definition/applicationDefinition.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { isOfflineReadEnabled } from '../definition/offlineSwitches.ts';
import { FeatureDefinitionProvider } from '../definition/screens/featureDefinitionProvider.ts';
import { toError } from '../errors/toError.ts';
import { Runtime } from '../runtime/runtime.ts';
import { traversalEntityError, traversalEntityLoading, traversalEntitySuccess } from '../state/actions/traversal.ts';
import { store } from '../state/store.ts';
import { developerSetting } from '../usage/developerSettings.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { stopRuns } from './hooks.ts';
import { IdleConnection } from './idleConnection.ts';
import { findMissingRecords, type UsedItem } from './missingRecords.ts';
import { primeEntity, primeListsOfValues, primeRecords } from './primeEntity.ts';
import { hasServer, PrimingRun } from './primingRun.ts';
import { getTraversalTime, isWanted, setTraversalTime } from './primingTimes.ts';
import { shareOf } from './progress.ts';
import { type Outcome, Schedule } from './schedule.ts';
import { isSameSession } from './sessionMark.ts';
import { TraversalRamSampler } from './traversalRamSampler.ts';

type Entities = readonly TraversalEntity[];
type RunWork = (run: PrimingRun, entities: Entities) => Promise<void>;

/**
 * Fills the device with records that the user will probably need offline. A run does nothing without a server, or if
 * the device stores no records. If the network is lost or the user signs out, it ends without an error.
 */
export class TraversalDataProvider {
  /**
   * Number of entities that are read at the same time. Their steps take turns, so that the lists of all these entities
   * are read before the rest of their data. Companies have fewer entities: if users close the app early, or an entity
   * fails, the phone should have all lists.
   */
  readonly maxRequests = 50;

  readonly #connection: IdleConnection;
  readonly #runs = new Map<PrimingRun, Promise<unknown>>();
  #fullRun: Promise<Outcome> | undefined;
  #schedule: Schedule | undefined;

  constructor(private readonly runtime: Runtime) {
    this.#connection = new IdleConnection(runtime);
    runtime.provide(stopRuns, () => this.stop());
    runtime.ended.addEventListener('abort', () => void this.stop());
  }

  static getInstance(): TraversalDataProvider {
    return Runtime.current.get(TraversalDataProvider);
  }

  /**
   * Returns the entities that users can see. Must be called for each run, since a restart of the core may load another
   * definition.
   */
  async initApplicationInfo(): Promise<Entities> {
    const { settings } = (await MetadataProviderFactory.getInstance()).getAppDefinition();
    const features = await FeatureDefinitionProvider.getInstance().getAllActiveFeatures();
    const active = new Set(features.map(({ featureRestResource }) => featureRestResource));
    return (settings?.traversal?.entities ?? []).filter(({ name }) => active.has(name));
  }

  /** Keeps the device's data up to date for the rest of the session. */
  async start(): Promise<void> {
    this.#schedule?.end();
    // The run has already logged its failure.
    this.#schedule = new Schedule(this.runtime, () => this.#traverseOnce().catch(() => 'failed'));
    if (hasServer() || !(await isOfflineReadEnabled())) return;
    // While offline, the progress shows the entities that earlier sessions have read.
    const entities = await this.initApplicationInfo();
    for (const entity of entities) {
      const { name } = entity;
      if (getTraversalTime(name) > 0) store.dispatch(traversalEntitySuccess(name, true, shareOf(entity, entities)));
    }
  }

  /** Ends all runs, without waiting for the server. After it resolves, nothing more is stored. */
  async stop(): Promise<void> {
    this.#schedule?.end();
    for (const run of this.#runs.keys()) run.end();
    this.#connection.dropAnswers();
    await Promise.allSettled(this.#runs.values());
  }

  /** Reads all entities, then the records that were opened since the last run. Joins a full run that is in progress. */
  async traverse(): Promise<void> {
    await this.#traverseOnce();
  }

  /** Reads the entities with these names, even if they were read recently. */
  async traverseResources(names: readonly string[]): Promise<void> {
    await this.#perform((run, entities) => {
      const chosenEntities = names.flatMap((wantedName) => entities.filter(({ name }) => name === wantedName));
      return this.#primeInBatches(run, chosenEntities, entities, true);
    });
  }

  async traverseRecordsNotInCache(items: readonly UsedItem[]): Promise<void> {
    await this.#perform(async (run, entities) => primeRecords(run, entities, await findMissingRecords(run, items)));
  }

  #traverseOnce(): Promise<Outcome> {
    this.#fullRun ??= this.#perform((run, entities) => this.#primeAll(run, entities)).finally(() => {
      this.#fullRun = undefined;
    });
    return this.#fullRun;
  }

  async #primeAll(run: PrimingRun, entities: Entities): Promise<void> {
    const lastTime = getTraversalTime();
    const sampler = developerSetting('enableTraversalWithRamChecking') ? TraversalRamSampler.getInstance() : undefined;
    sampler?.start();
    run.logger.info(`traversal info: ${JSON.stringify({ entities })}`);
    try {
      await this.#primeInBatches(run, entities, entities, false);
      const openedRecords = await new DataManager().getRecentAccessed(Date.now() - lastTime);
      await primeRecords(
        run,
        entities,
        openedRecords.filter(({ timestamp }) => isWanted(timestamp, 1)),
      );
      run.throwIfOver();
      WebStoreFactory.getSessionStore().set(Constants.HAS_TRAVERSED, 'true');
    } finally {
      sampler?.stop();
      if (!run.isOver()) setTraversalTime();
    }
  }

  /** If an entity fails, the rest of its batch continues, but no further batch starts. */
  async #primeInBatches(run: PrimingRun, entities: Entities, all: Entities, isForced: boolean): Promise<void> {
    const prime = async (entity: TraversalEntity) => {
      run.throwIfOver();
      const share = shareOf(entity, all);
      store.dispatch(traversalEntityLoading(entity.name));
      try {
        await primeEntity(run, entity, isForced, (done) => {
          // Entities that are already on the device are only refreshed, without showing progress.
          const isPrimed = store.getState().traversal[entity.name]?.success;
          if (!isPrimed) store.dispatch(traversalEntityLoading(entity.name, share * done));
        });
        store.dispatch(traversalEntitySuccess(entity.name, true, share));
      } catch (error) {
        const isSameUser = !this.runtime.ended.aborted && isSameSession();
        if (isSameUser) store.dispatch(traversalEntityError(entity.name, toError(error).message));
        throw error;
      }
    };
    await primeListsOfValues(run, entities, isForced);
    for (let first = 0; first < entities.length; first += this.maxRequests) {
      const results = await Promise.allSettled(entities.slice(first, first + this.maxRequests).map(prime));
      for (const result of results) if (result.status === 'rejected') throw result.reason;
    }
  }

  #perform(work: RunWork): Promise<Outcome> {
    const run = new PrimingRun(this.#connection);
    const outcome = this.#outcomeOf(run, work).finally(() => this.#runs.delete(run));
    this.#runs.set(run, outcome);
    return outcome;
  }

  async #outcomeOf(run: PrimingRun, work: RunWork): Promise<Outcome> {
    try {
      if (run.isOver() || !(await isOfflineReadEnabled())) return 'interrupted';
      const entities = await this.initApplicationInfo();
      run.throwIfOver();
      await work(run, entities);
      return 'complete';
    } catch (error) {
      if (run.isOver()) return run.wasRefused ? 'failed' : 'interrupted';
      run.logger.error('Priming failed: ', error);
      throw error;
    }
  }
}
