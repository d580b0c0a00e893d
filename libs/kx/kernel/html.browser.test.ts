/*
 * Checks the paths from markup to nodes: views keep their structure, untrusted markup is reduced,
 * and template content is copied. Most results are inserted into a shared host element and
 * compared as the markup that the page then has. Meanwhile, a listener on the window collects
 * policy violations, so that a test can also prove that none occurred.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { cleanMarkup } from '../ids/kxcleanmarkup.ts';
import { HtmlUtils } from '../ids/kxhtmlutils.ts';

const host = document.createElement('div');

/** Violations of the content security policy. Parsing an event handler is one, even in an inert document. */
let violations: string[];

function recordViolation(event: SecurityPolicyViolationEvent): void {
  event.stopPropagation();
  violations.push(event.violatedDirective);
}

const settle = (milliseconds = 0) => new Promise((resolve) => setTimeout(resolve, milliseconds));

beforeEach(() => {
  violations = [];
  window.addEventListener('securitypolicyviolation', recordViolation, { capture: true });
});

// Violation events arrive in a later task, so the listener must stay until then. It is only
// removed if `capture` is the same as when it was added.
afterEach(async () => {
  host.remove();
  await settle();
  window.removeEventListener('securitypolicyviolation', recordViolation, { capture: true });
});

/** Returns the markup that the nodes have in the page. */
function show(nodes: readonly Node[]): string {
  host.replaceChildren(...nodes);
  document.body.append(host);
  return host.innerHTML;
}

// Without a second value, the markup must come back unchanged. A parser would drop a `tr` outside
// a table, so such tags are parsed under other names and then restored. With two `col` tags, the
// second is first parsed as a child of the first, and is then moved behind it. The renaming also
// affects text, comments and attributes, where the prefix has to be removed again.
test.each([
  ['abc'],
  ['<tr class="row"><td>1</td></tr>'],
  [
    '<kx-bind-for-each><template data-kx-as="row"><tr on-click="[[open]]"><td>1</td></tr></template></kx-bind-for-each>',
  ],
  ['<table><kx-bind-if><tbody><tr><th>1</th></tr></tbody></kx-bind-if></table>'],
  ['<table><colgroup><col class="a"><col class="b"></colgroup></table>'],
  ['<p><kx-card><p>inner</p></kx-card></p>'],
  ['<script type="text/x">if (a) "<td>"</script><!-- <tr> -->'],
  ['<textarea><p>text</p></textarea>', '<textarea>&lt;p&gt;text&lt;/p&gt;</textarea>'],
  ['<a title="a <p> b">1</a><p>2</p>', '<a title="a &lt;p&gt; b">1</a><p>2</p>'],
  ['<TR><TD>1</TD></TR>', '<tr><td>1</td></tr>'],
])('keeps the structure of a view: %s', (markup, expected = markup) => {
  expect(show(HtmlUtils.stringToNodeArray(markup))).toBe(expected);
});

test('returns the nodes of a view without a parent, and fills templates', () => {
  const [text, template] = HtmlUtils.stringToNodeArray('a<template><p>b</p></template>');
  expect([text?.parentNode, template?.parentNode]).toEqual([null, null]);
  expect(template instanceof HTMLTemplateElement && template.content.textContent).toBe('b');
});

// The image belongs to an inert document, so no request can fail during the 50 milliseconds. A
// script parsed through `innerHTML` counts as already started, so it doesn't run even when it is
// inserted.
test('loads images of a view only in the page, and never runs its scripts', async () => {
  const [image, script] = HtmlUtils.stringToNodeArray(
    '<img src="/no-such-image.png"><script>alert(1)</script><p>a</p>',
  );
  let failures = 0;
  image?.addEventListener('error', () => failures++);
  await settle(50);
  expect(failures).toBe(0);
  show(script ? [script] : []);
  await settle();
  expect([host.querySelectorAll('script').length, violations]).toEqual([1, []]);
});

// Scripts and SVG disappear with their content, while an unknown element leaves its text behind.
// Browsers ignore the leading space and the line break in the second link, so it is a script
// address too. The last case must not turn into a real script when the prefix is removed.
test.each([
  ['<p>Call <b>Ann</b></p><table><tbody><tr><td>1</td></tr></tbody></table>', undefined],
  ['<a href="https://example.com/a?b=c">site</a><a href="tel:+41">call</a>', undefined],
  ['<script>alert(1)</script>text<style>* { color: red }</style>', 'text'],
  ['<img src="x:y" onerror="alert(1)">', '<img>'],
  ['<a href="javascript:alert(1)">a</a><a href=" java\nscript:alert(1)">b</a>', '<a>a</a><a>b</a>'],
  ['<iframe srcdoc="<script>alert(1)</script>"></iframe><object data="a"></object><kx-element>x</kx-element>', 'x'],
  ['<svg><a xlink:href="javascript:alert(1)"><text>x</text></a></svg>', ''],
  ['<kx-bind-replace-script>alert(1)</kx-bind-replace-script>', 'alert(1)'],
])('makes untrusted markup safe: %s', (markup, expected = markup) => {
  expect(show(cleanMarkup(markup))).toBe(expected);
});

// The result is a single fragment, so its text includes both the element and the text after it.
// The template keeps its content for further copies.
test('copies the content of a template into the document', () => {
  const template = document.createElement('template');
  template.innerHTML = '<b>a</b>b';
  const [content] = HtmlUtils.getTemplateContent(template);
  expect([content?.textContent, content?.ownerDocument, template.innerHTML]).toEqual(['ab', document, '<b>a</b>b']);
  expect(() => HtmlUtils.getTemplateContent(host)).toThrow('Invalid template node [object HTMLDivElement]');
});
