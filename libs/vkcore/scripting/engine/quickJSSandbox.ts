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
  /** The compiled prelude, a function that creates the script API. */
  readonly createApi: QuickJSHandle;
}

/**
 * Runs each script in a new interpreter, because that is the only way to limit its memory. The next interpreter is
 * prepared in advance. The interpreter pauses until a call is answered, so scripts need no `await`.
 */
export class QuickJSSandbox implements Sandbox {
  readonly #loadEngine: () => Promise<WebAssembly.Module>;
  #engine: Promise<WebAssembly.Module> | undefined;
  #next: Promise<Interpreter> | undefined;

  constructor(loadEngine: () => Promise<WebAssembly.Module>) {
    this.#loadEngine = loadEngine;
  }

  async run(script: SandboxScript, answer: AnswerCall): Promise<void> {
    const nextInterpreter = this.#next ?? this.#createInterpreter();
    this.#next = undefined;
    const interpreter = await nextInterpreter;
    try {
      await runIn(interpreter, script, answer);
    } finally {
      // Runs in a separate task, so that the page is notified first that the script has ended.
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
    return { context, createApi: context.unwrapResult(context.evalCode(prelude, 'api.js')) };
  }
}

/**
 * Leaves the context to the garbage collector, because it can't be disposed of properly after a script was interrupted.
 */
async function runIn({ context, createApi }: Interpreter, script: SandboxScript, answer: AnswerCall): Promise<void> {
  const { text, ...environment } = script;
  let deadline = Date.now() + sandboxLimits.scriptTime;
  context.runtime.setInterruptHandler(() => Date.now() > deadline);
  let remainingCharacters: number = sandboxLimits.passedCharacters;

  const call = context.newAsyncifiedFunction('call', async (id, method, parametersHandle) => {
    const parameters = context.getString(parametersHandle);
    remainingCharacters -= parameters.length + sandboxLimits.charactersPerCall;
    if (remainingCharacters < 0) throw new Error('The script exceeds its memory limit');
    const startTime = Date.now();
    const answerText = await answer({ id: context.getNumber(id), method: context.getString(method), parameters });
    deadline += Date.now() - startTime;
    return context.newString(answerText);
  });
  const preludeResult = context.callFunction(
    createApi,
    context.undefined,
    call,
    context.newString(JSON.stringify(environment)),
  );
  context.unwrapResult(preludeResult);

  const result = await context.evalCodeAsync(text, 'script.js');
  if (result.error) throw new Error(describe(context, result.error));
}

function describe(context: QuickJSAsyncContext, error: QuickJSHandle): string {
  const thrown: unknown = context.dump(error);
  if (typeof thrown !== 'object' || thrown === null) return String(thrown);
  const { name, message, stack } = thrown as Partial<Error>;
  const position = /script\.js:\d+/.exec(stack ?? '')?.[0];
  return `${name}: ${message}${position ? ` (${position})` : ''}`;
}
