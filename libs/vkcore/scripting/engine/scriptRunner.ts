import { createTurns } from 'platform';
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

/** What a script finds under these names, beside the functions and helpers that every script has. */
export interface ScriptSubject {
  /** Where it happened. */
  readonly context: ScriptFieldContext;
  readonly row: ScriptRowWrapper;
  /** The item of a child collection that it is about. */
  readonly childRow?: ScriptChildRowWrapper | undefined;
  readonly outcome: ScriptOutcomeBuilder;
}

/** Runs the texts of scripts, which reach nothing but the script API. */
export class ScriptRunner {
  readonly #sandbox: Sandbox;
  /** The scripts of one event end before those of the next begin: a save sees what a changed field led to. */
  readonly inTurn = createTurns();

  constructor(runtime: Runtime, sandbox: Sandbox = new WorkerSandbox(runtime.ended)) {
    this.#sandbox = sandbox;
  }

  static getInstance(): ScriptRunner {
    return Runtime.current.get(ScriptRunner);
  }

  /** Loads the engine, which takes longer than most scripts. Never fails: the next script tells what is wrong. */
  async prepare(): Promise<void> {
    const nothing = { text: '', kinds: [[]], objects: {}, functions: { kind: 0, id: 0 } };
    await this.inTurn(() => this.#sandbox.run(nothing, async () => '{}')).catch(() => {});
  }

  /** To be called in turn. Rejects when the script fails, or takes more time or memory than it may. */
  run(text: string, { context, row, childRow, outcome }: ScriptSubject): Promise<void> {
    const shared = new SharedObjects(scriptApi);
    const found = {
      context,
      row,
      outcome,
      EntityFieldMappingWrapper,
      EntityMappingHelper,
      ...(childRow && { childRow }),
    };
    const objects = Object.fromEntries(Object.entries(found).map(([name, object]) => [name, shared.share(object)]));
    const functions = shared.share(new ScriptFunctions(context));
    const kinds = scriptApi.map(({ methods }) => methods);
    return this.#sandbox.run({ text, kinds, objects, functions }, shared.answer);
  }
}
