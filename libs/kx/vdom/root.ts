import type { ComponentChildren, HTMLAttributes } from 'preact';

/** Represents the component's own element. Must be the outermost element that the component renders. */
export function Root({ children }: HTMLAttributes<HTMLElement>): ComponentChildren {
  return children;
}
