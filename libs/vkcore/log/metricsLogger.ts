import { VKCoreLogger } from './vkCoreLogger.ts';

export interface MetricsOptions {
  readonly logArgs?: boolean;
  readonly logResult?: boolean;
}

const ifTracing = (logger: VKCoreLogger) => (logger.isLogLevelTrace() ? logger : undefined);

/** Wraps a function, so that at trace level the log contains the start, end and duration of each call. */
export function timed<This, Args extends unknown[], Result>(
  name: string,
  call: (this: This, ...args: Args) => Result,
  { logArgs = false, logResult = false }: MetricsOptions = {},
): (this: This, ...args: Args) => Result {
  return function (this: This, ...args: Args): Result {
    const start = Date.now();
    let id: string | undefined;
    const getId = () => {
      id ??= crypto.randomUUID();
      return id;
    };

    // Fetched now, because the app's `Runtime` may have ended by the time the call completes.
    const coreLogger = VKCoreLogger.getLogger();
    const logger = ifTracing(coreLogger);
    logger?.trace(`${name}() [${getId()}] invoked at ${start}`);
    if (logArgs) logger?.trace(`${name}() called with below params.`, ...args, `${name}() end of params. `);

    const complete = (result: unknown) => {
      const now = Date.now();
      const activeLogger = ifTracing(coreLogger);
      if (logResult) activeLogger?.trace(`${name} [${getId()}] result `, result);
      activeLogger?.trace(`${name}() [${getId()}] completed at ${now}. took (${now - start}) ms.`);
    };
    const result = call.apply(this, args);
    if (result instanceof Promise) result.then(complete, () => undefined);
    else complete(result);
    return result;
  };
}

/** Applies `timed` to a method: `@MetricsLogger({ logArgs: true })`. */
export function MetricsLogger(options?: MetricsOptions) {
  return <This, Args extends unknown[], Result>(
    method: (this: This, ...args: Args) => Result,
    context: ClassMethodDecoratorContext<This>,
  ) => timed(String(context.name), method, options);
}
