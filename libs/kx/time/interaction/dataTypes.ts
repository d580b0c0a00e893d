import type { DragOptions, DropOptions } from '../../plx/component/contract.ts';

/** Adds what the chart itself drags to what the application wants to be dragged, or accepted. */
export function addDataTypes<Options extends DragOptions | DropOptions>(
  options: Options | undefined,
  types: readonly string[],
) {
  const own = options?.dataTypes ?? [];
  return { ...options, dataTypes: [...(typeof own === 'string' ? [own] : own), ...types] };
}
