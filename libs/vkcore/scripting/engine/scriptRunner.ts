import { createTaskQueue } from 'platform';
import { Runtime } from '../../runtime/runtime.ts';
import { EntityFieldMappingWrapper } from '../api/entityFieldMappingWrapper.ts';
import { EntityMappingHelper } from '../api/entityMappingHelper.ts';
import type { ScriptChildRowWrapper } from '../api/scriptChildRowWrapper.ts';
import type { ScriptFieldContext } from '../api/scriptFieldContext.ts';
import type { ScriptOutcomeBuilder } from '../api/scriptOutcomeBuilder.ts';
import type { ScriptRowWrapper } from '../api/scriptRowWrapper.ts';
import type { Sandbox } from './sandbox.ts';
import { ScriptFunctions, scriptApi } from './scriptApi.ts';
import { SharedObjects } from './sharedObjects.ts';
import { WorkerSandbox } from './workerSandbox.ts';

/** Objects that a script can use under these names, in addition to the functions and helpers of all scripts. */
export interface ScriptSubject {
  /** Describes the event that the script runs for. */
  readonly context: ScriptFieldContext;
  readonly row: ScriptRowWrapper;
  /** The child item that the event is about. */
  readonly childRow?: ScriptChildRowWrapper | undefined;
  readonly outcome: ScriptOutcomeBuilder;
}

/** Runs scripts, which can access only the script API. */
export class ScriptRunner {
  readonly #sandbox: Sandbox;
  /**
   * Finishes the scripts of one event before those of the next one begin. A save then includes the effects of a changed
   * field.
   */
  readonly enqueue = createTaskQueue();

  constructor(runtime: Runtime, sandbox: Sandbox = new WorkerSandbox(runtime.ended)) {
    this.#sandbox = sandbox;
  }

  static getInstance(): ScriptRunner {
    return Runtime.current.get(ScriptRunner);
  }

  /** Loads the engine, which takes longer than most scripts. Never rejects: the next script reports the error. */
  async prepare(): Promise<void> {
    const emptyScript = { text: '', kinds: [[]], objects: {}, functions: { kind: 0, id: 0 } };
    await this.enqueue(() => this.#sandbox.run(emptyScript, async () => '{}')).catch(() => {});
  }

  /** Call this within `enqueue`. Rejects if the script fails, or exceeds its time or memory. */
  run(text: string, { context, row, childRow, outcome }: ScriptSubject): Promise<void> {
    const shared = new SharedObjects(scriptApi);
    const sharedObjects = {
      context,
      row,
      outcome,
      EntityFieldMappingWrapper,
      EntityMappingHelper,
      ...(childRow && { childRow }),
    };
    const objects = Object.fromEntries(
      Object.entries(sharedObjects).map(([name, object]) => [name, shared.share(object)]),
    );
    const functions = shared.share(new ScriptFunctions(context));
    const kinds = scriptApi.map(({ methods }) => methods);
    return this.#sandbox.run({ text, kinds, objects, functions }, shared.answer);
  }
}
