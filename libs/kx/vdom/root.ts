import type { ComponentChildren, HTMLAttributes } from 'preact';

/** Stands for the component's own element, outermost in what a component renders. */
export function Root({ children }: HTMLAttributes<HTMLElement>): ComponentChildren {
  return children;
}
