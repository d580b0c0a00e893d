export type ResizeListener = (width: number, height: number) => void;

export interface CollapsedListener {
  readonly call: ResizeListener;
  stop(): void;
}

/** Hands on the last of all the sizes that come within the interval. */
export function collapse(listener: ResizeListener, interval: number): CollapsedListener {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let size: Parameters<ResizeListener>;
  const deliver = () => {
    timer = undefined;
    listener(...size);
  };
  return {
    call(...latest) {
      size = latest;
      timer ??= setTimeout(deliver, interval);
    },
    stop: () => clearTimeout(timer),
  };
}
