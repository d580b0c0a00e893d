import { contentPolicy } from 'crm-server/contentPolicy';
import { afterEach, beforeAll, beforeEach } from 'vitest';
import { userEvent } from 'vitest/browser';

/**
 * All browser tests share one page under the content policy of the app. Each has to leave the page as it found it, and
 * fails when it broke the policy.
 */
const policy = document.createElement('meta');
policy.httpEquiv = 'Content-Security-Policy';
// The development server puts style sheets into the page as elements with this nonce; a page ignores frame-ancestors.
policy.content = contentPolicy
  .replace("style-src 'self'", "style-src 'self' 'nonce-tests'")
  .replace(/; frame-ancestors [^;]*/, '');
document.head.append(policy);

let violations: string[] = [];
document.addEventListener('securitypolicyviolation', ({ violatedDirective, blockedURI, sourceFile }) => {
  violations.push(`${violatedDirective} blocked ${blockedURI || 'inline'} in ${sourceFile}`);
});

/** The breaches of the content policy so far, for a test that causes them on purpose. */
export function takeViolations(): readonly string[] {
  const taken = violations;
  violations = [];
  return taken;
}

let before: ReadonlySet<Node>;

/** Components of all elements show their layers in there. It comes with the first one, and stays. */
const isSharedHost = (node: Node) =>
  node instanceof Element && node.id === '__root_layer_host' && !node.hasChildNodes();

/** The Tab key goes on from where the focus was last, even when that has left the page. */
function letTabBeginAnew(): void {
  document.body.tabIndex = -1;
  document.body.focus({ preventScroll: true });
  document.body.removeAttribute('tabindex');
}

/** What another file's tests left the mouse on would count as pointed at in this one. */
beforeAll(() => userEvent.hover(document.documentElement, { force: true, position: { x: innerWidth - 1, y: 0 } }));

beforeEach(() => {
  letTabBeginAnew();
  before = new Set(document.body.childNodes);
});

afterEach(async () => {
  // Violations are told in a task of their own.
  await new Promise((resolve) => setTimeout(resolve));
  const left = [...document.body.childNodes].filter((node) => !before.has(node) && !isSharedHost(node));
  for (const node of left) node.remove();
  const broken = takeViolations();
  if (broken.length > 0) throw new Error(`The content policy was broken: ${broken.join('; ')}`);
  if (left.length > 0) {
    const names = left.map((node) => (node instanceof Element ? node.outerHTML.slice(0, 120) : node.nodeName));
    throw new Error(`The test left this in the page: ${names.join(', ')}`);
  }
});
