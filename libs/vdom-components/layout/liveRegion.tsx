import { useEffect, useState } from 'preact/hooks';
import './layout.css';

interface Props {
  /** "assertive" interrupts what is being read out. */
  readonly type?: 'polite' | 'assertive' | undefined;
  /** Whether all of the text is read out again when a part of it changes. */
  readonly atomic?: 'true' | 'false' | undefined;
  /** How long a text has to stay the same before it is told, in milliseconds. */
  readonly timeout?: number | undefined;
  readonly children?: string | undefined;
}

/**
 * Has readers of the screen tell a text whenever it changes. What stands in a region as it comes into the page is not
 * read out, so that even the first text comes a moment later.
 */
export function LiveRegion({ type = 'polite', atomic = 'false', timeout = 100, children = '' }: Props) {
  const [told, tell] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => tell(children), timeout);
    return () => clearTimeout(timer);
  }, [children, timeout]);
  return (
    <span class="kx-live-region" aria-live={type} aria-atomic={atomic}>
      {told}
    </span>
  );
}
