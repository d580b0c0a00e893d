import { contentPolicy } from 'crm-server/contentPolicy';
import { afterEach, beforeAll, beforeEach } from 'vitest';
import { userEvent } from 'vitest/browser';

/**
 * Setup for all browser tests, which share one page with the app's content policy. Each test must leave the page as it
 * was, and fails if it violates the policy.
 */
const policy = document.createElement('meta');
policy.httpEquiv = 'Content-Security-Policy';
// The development server adds style sheets as elements with this nonce. Pages ignore frame-ancestors.
policy.content = contentPolicy
  .replace("style-src 'self'", "style-src 'self' 'nonce-tests'")
  .replace(/; frame-ancestors [^;]*/, '');
document.head.append(policy);

let violations: string[] = [];
document.addEventListener('securitypolicyviolation', ({ violatedDirective, blockedURI, sourceFile }) => {
  violations.push(`${violatedDirective} blocked ${blockedURI || 'inline'} in ${sourceFile}`);
});

/** Returns the violations of the content policy so far, and clears them, for tests that cause them on purpose. */
export function takeViolations(): readonly string[] {
  const taken = violations;
  violations = [];
  return taken;
}

let nodesBefore: ReadonlySet<Node>;

/**
 * Whether this is the element for the layers of all components. It's created with the first layer and never removed, so
 * it may stay if it's empty.
 */
const isSharedHost = (node: Node) =>
  node instanceof Element && node.id === '__root_layer_host' && !node.hasChildNodes();

/**
 * Resets the point from which Tab continues. Otherwise this is the last focused element, even if that has left the
 * page.
 */
function resetTabStart(): void {
  document.body.tabIndex = -1;
  document.body.focus({ preventScroll: true });
  document.body.removeAttribute('tabindex');
}

/** Moves the mouse off whatever another file's tests left it on. */
beforeAll(() => userEvent.hover(document.documentElement, { force: true, position: { x: innerWidth - 1, y: 0 } }));

beforeEach(() => {
  resetTabStart();
  nodesBefore = new Set(document.body.childNodes);
});

afterEach(async () => {
  // Violations are reported in a separate task.
  await new Promise((resolve) => setTimeout(resolve));
  const leftNodes = [...document.body.childNodes].filter((node) => !nodesBefore.has(node) && !isSharedHost(node));
  for (const node of leftNodes) node.remove();
  const violationsOfTest = takeViolations();
  if (violationsOfTest.length > 0)
    throw new Error(`The test violated the content policy: ${violationsOfTest.join('; ')}`);
  if (leftNodes.length > 0) {
    const names = leftNodes.map((node) => (node instanceof Element ? node.outerHTML.slice(0, 120) : node.nodeName));
    throw new Error(`The test left elements on the page: ${names.join(', ')}`);
  }
});
