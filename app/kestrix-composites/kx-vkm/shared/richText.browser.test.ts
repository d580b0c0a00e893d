/*
 * Checks in a real DOM what is left of other people's markup once `richText` has processed it.
 * Each row pairs a source text with the HTML that readers get, covering removed elements and
 * attributes, link hosts, remote images, binding expressions and text that only resembles tags.
 */
import { expect, test } from 'vitest';
import { richText } from './richText.ts';

/**
 * Serializes the nodes through a detached element, so text comes back escaped: "<ok>" is expected
 * as "&lt;ok&gt;".
 */
function show(markup: string): string {
  const host = document.createElement('div');
  host.append(...richText(markup).view);
  return host.innerHTML;
}

test.each([
  ['<p class="vkm-button" id="askCorvane" style="position: fixed; inset: 0" title="x">Hello</p>', '<p>Hello</p>'],
  [
    '<form><h2>Session expired</h2><input type="password"><button>Sign in</button></form>',
    '<h2>Session expired</h2>Sign in',
  ],
  ['<kx-button label="Sign in">Sign in</kx-button><dialog open>Now</dialog>', 'Sign inNow'],
  ['<style>p { color: red }</style><link rel="stylesheet" href="https://a.ie/a.css">a', 'a'],
  ['<img src="https://a.ie/seen.gif" alt="Our plant"><video src="https://a.ie/a.mp4"></video>', 'Our plant'],
  ['<img src="data:image/png;base64,AAAA" alt="Plan" width="9">', '<img src="data:image/png;base64,AAAA" alt="Plan">'],
  ['<a href="https://a.ie/x" target="_top">Your report</a>', '<a href="https://a.ie/x">Your report (a.ie)</a>'],
  ['<a href="https://a.ie@b.ie">https://a.ie</a>', '<a href="https://a.ie@b.ie">https://a.ie (b.ie)</a>'],
  ['<a href="www.a.ie/x">www.a.ie</a>', '<a href="www.a.ie/x">www.a.ie</a>'],
  ['<a href="java&#115;cript:x()">a</a><a href="vkm://?host=b.ie">b</a>', '<a>a</a><a>b</a>'],
  ['<a href="https://a.ie/[[x]]" dir="&#91;[x]]">[[x]]</a>', '<a>[[x]]</a>'],
  [
    'a < b <<b>p style="color: red">c<!-- d --> <p style="color: red',
    'a &lt; b &lt;<b>p style="color: red"&gt;c &lt;p style="color: red</b>',
  ],
  [
    'They said <ok>\r\nWrite to <kim-lee@a.ie>, see <https://a.ie/>\n',
    'They said &lt;ok&gt;<br>Write to &lt;kim-lee@a.ie&gt;, see &lt;https://a.ie/&gt;',
  ],
  ['<p>A long\nline<o:p></o:p><v:shape id="1" /></p>', '<p>A long\nline</p>'],
  ["<p title='>' style=color:red onclick=x()>a<SCRIPT>x()</SCRIPT>", '<p>a</p>'],
  [
    '<table background="https://a.ie/b.gif"><tbody><tr><td colspan="2">1</td></tr></tbody></table>',
    '<table><tbody><tr><td colspan="2">1</td></tr></tbody></table>',
  ],
  [
    '<ul><li dir="rtl">a</li></ul><ol start="3"><li>b</li></ol>',
    '<ul><li dir="rtl">a</li></ul><ol start="3"><li>b</li></ol>',
  ],
])('shows %s as %s', (markup, expected) => {
  // Compares the whole string, so spaces, line breaks and the order of attributes count too.
  expect(show(markup)).toBe(expected);
});
