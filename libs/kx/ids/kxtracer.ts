export {
  getDescriptiveText,
  getTracerProvider,
  type Span,
  type SpanContext,
  setTracerProvider,
  type Tracer,
  type TracerProvider,
} from '../elements/tracer.ts';
