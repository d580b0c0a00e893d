import { expect, it } from 'vitest';
import { getTracerProvider, type Span, setTracerProvider } from '../ids/kxtracer.ts';

it('does the traced work, and records nothing until somebody wants to know', () => {
  const silent = getTracerProvider();
  const tracer = silent.getTracer('page');
  const work = (span: Span) => span.setAttribute('rows', 3).isRecording();
  expect([
    tracer.startActiveSpan('load'),
    tracer.startActiveSpan('load', work),
    tracer.startActiveSpan('load', {}, work),
    tracer.startActiveSpan('load', {}, null, work),
  ]).toEqual([undefined, false, false, false]);
  const own = { getTracer: () => tracer };
  setTracerProvider(own);
  expect(getTracerProvider()).toBe(own);
  setTracerProvider(silent);
});
