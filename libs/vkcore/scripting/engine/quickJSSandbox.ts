import variant from '@jitl/quickjs-wasmfile-release-asyncify';
import {
  newQuickJSAsyncWASMModuleFromVariant,
  newVariant,
  type QuickJSAsyncContext,
  type QuickJSHandle,
} from 'quickjs-emscripten-core';
import { prelude } from './prelude.ts';
import { type AnswerCall, type Sandbox, type SandboxScript, sandboxLimits } from './sandbox.ts';

interface Interpreter {
  readonly context: QuickJSAsyncContext;
  /** The prelude, compiled. */
  readonly prepare: QuickJSHandle;
}

/**
 * Runs scripts in an interpreter of their own. Each gets a new one, which alone limits its memory; the next is made ready
 * ahead of time. The interpreter stands still while a call is answered, so scripts need no `await`.
 */
export class QuickJSSandbox implements Sandbox {
  readonly #loadEngine: () => Promise<WebAssembly.Module>;
  #engine: Promise<WebAssembly.Module> | undefined;
  #next: Promise<Interpreter> | undefined;

  constructor(loadEngine: () => Promise<WebAssembly.Module>) {
    this.#loadEngine = loadEngine;
  }

  async run(script: SandboxScript, answer: AnswerCall): Promise<void> {
    const ready = this.#next ?? this.#createInterpreter();
    this.#next = undefined;
    const interpreter = await ready;
    try {
      await runIn(interpreter, script, answer);
    } finally {
      // In a task of its own, so that the page hears of the end first.
      this.#next = new Promise((resolve) => setTimeout(resolve)).then(() => this.#createInterpreter());
      // The caller that runs the next script gets the error.
      this.#next.catch(() => {});
    }
  }

  #getEngine(): Promise<WebAssembly.Module> {
    this.#engine ??= this.#loadEngine().catch((error: unknown) => {
      this.#engine = undefined;
      throw error;
    });
    return this.#engine;
  }

  async #createInterpreter(): Promise<Interpreter> {
    const options = { wasmModule: await this.#getEngine(), wasmMemory: new WebAssembly.Memory(sandboxLimits.memory) };
    const context = (await newQuickJSAsyncWASMModuleFromVariant(newVariant(variant, options))).newContext();
    return { context, prepare: context.unwrapResult(context.evalCode(prelude, 'api.js')) };
  }
}

/** The context is left to the garbage collector: after a stopped script it cannot be taken down in good order. */
async function runIn({ context, prepare }: Interpreter, script: SandboxScript, answer: AnswerCall): Promise<void> {
  const { text, ...surroundings } = script;
  let deadline = Date.now() + sandboxLimits.working;
  context.runtime.setInterruptHandler(() => Date.now() > deadline);
  let left: number = sandboxLimits.passed;

  const call = context.newAsyncifiedFunction('call', async (id, method, passed) => {
    const parameters = context.getString(passed);
    left -= parameters.length + sandboxLimits.call;
    if (left < 0) throw new Error('The script takes too much of the memory');
    const asked = Date.now();
    const given = await answer({ id: context.getNumber(id), method: context.getString(method), parameters });
    deadline += Date.now() - asked;
    return context.newString(given);
  });
  const prepared = context.callFunction(
    prepare,
    context.undefined,
    call,
    context.newString(JSON.stringify(surroundings)),
  );
  context.unwrapResult(prepared);

  const result = await context.evalCodeAsync(text, 'script.js');
  if (result.error) throw new Error(describe(context, result.error));
}

function describe(context: QuickJSAsyncContext, error: QuickJSHandle): string {
  const thrown: unknown = context.dump(error);
  if (typeof thrown !== 'object' || thrown === null) return String(thrown);
  const { name, message, stack } = thrown as Partial<Error>;
  const place = /script\.js:\d+/.exec(stack ?? '')?.[0];
  return `${name}: ${message}${place ? ` (${place})` : ''}`;
}
