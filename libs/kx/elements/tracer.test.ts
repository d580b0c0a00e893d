/*
 * Checks that the default tracer runs work in every supported argument order, and that an
 * installed provider is the one returned.
 */
import { expect, it } from 'vitest';
import { getTracerProvider, type Span, setTracerProvider } from '../ids/kxtracer.ts';

it('runs the traced work, but records nothing by default', () => {
  const silent = getTracerProvider();
  const tracer = silent.getTracer('page');
  const work = (span: Span) => span.setAttribute('rows', 3).isRecording();
  expect([
    tracer.startActiveSpan('load'),
    tracer.startActiveSpan('load', work),
    tracer.startActiveSpan('load', {}, work),
    tracer.startActiveSpan('load', {}, null, work),
  ]).toEqual([undefined, false, false, false]);
  const customProvider = { getTracer: () => tracer };
  setTracerProvider(customProvider);
  expect(getTracerProvider()).toBe(customProvider);
  // The provider is shared by the whole module, so the default one is put back for code that runs
  // later.
  setTracerProvider(silent);
});
