/*
 * Keeps the tracer provider that the framework uses, and supplies a default whose spans ignore
 * what they are told. Callers get the provider, ask it for a tracer and run their work in a span.
 * With the default, the work still runs and its result is passed on, so callers need no separate
 * path for disabled tracing. The name of an element in a trace comes from the element's state
 * instead.
 */
import { getElementState } from './registry.ts';

/** Part of the OpenTelemetry API that the framework uses. */
export interface TracerProvider {
  getTracer(name: string, version?: string): Tracer;
}

type Work<Result> = (span: Span) => Result;

export interface Tracer {
  startSpan(name: string, options?: object, context?: unknown): Span;
  /** Calls the work with a new span, and returns its result. */
  startActiveSpan<Result>(
    name: string,
    ...rest: readonly [Work<Result>?] | readonly [object, Work<Result>] | readonly [object, unknown, Work<Result>]
  ): Result | undefined;
}

export interface SpanContext {
  readonly traceId: string;
  readonly spanId: string;
  readonly traceFlags: number;
}

type Attributes = Readonly<Record<string, unknown>>;

export interface Span {
  spanContext(): SpanContext;
  setAttribute(key: string, value: unknown): this;
  setAttributes(attributes: Attributes): this;
  addEvent(name: string, attributes?: Attributes, time?: unknown): this;
  setStatus(status: object): this;
  updateName(name: string): this;
  end(time?: unknown): void;
  recordException(exception: unknown, time?: unknown): void;
  isRecording(): boolean;
}

/**
 * Methods that change a span return the span itself, so chained calls work as they would on a
 * recording one.
 */
class SilentSpan implements Span {
  spanContext(): SpanContext {
    return { traceId: '', spanId: '', traceFlags: 0 };
  }

  setAttribute(): this {
    return this;
  }

  setAttributes(): this {
    return this;
  }

  addEvent(): this {
    return this;
  }

  setStatus(): this {
    return this;
  }

  updateName(): this {
    return this;
  }

  end(): void {}

  recordException(): void {}

  isRecording(): boolean {
    return false;
  }
}

class SilentTracer implements Tracer {
  startSpan(): Span {
    return new SilentSpan();
  }

  startActiveSpan<Result>(
    _name: string,
    ...rest: readonly [Work<Result>?] | readonly [object, Work<Result>] | readonly [object, unknown, Work<Result>]
  ): Result | undefined {
    // The work is the last argument, so its position depends on whether options and a context come
    // before it. Checking the length also tells the compiler which tuple it has.
    const work = rest.length === 3 ? rest[2] : rest.length === 2 ? rest[1] : rest[0];
    // Without work, the result is undefined. An error thrown by the work reaches the caller.
    return work?.(new SilentSpan());
  }
}

/**
 * Replacing the provider doesn't affect tracers already handed out: a silent tracer stays silent.
 */
let provider: TracerProvider = { getTracer: () => new SilentTracer() };

/** Returns the installed provider. The default one records nothing. */
export function getTracerProvider(): TracerProvider {
  return provider;
}

export function setTracerProvider(installed: TracerProvider): void {
  provider = installed;
}

/** Returns the name of an element in a trace. */
export function getDescriptiveText(element: Element): string {
  // Looking up the state creates it if the element's tag is registered and it has none yet.
  // Unregistered tags have no state and get an empty name.
  return getElementState(element)?.getDescriptiveText() ?? '';
}
