/*
 * Checks how message texts become DOM nodes and how a created link reacts to a click. Most cases
 * call `linkify` on a util from `createTestUtil`, with markup, plain text or video addresses. The
 * two tables compare serialized HTML, while the video and click tests look at the elements
 * themselves, since their results depend on settings or on attributes that `htmlOf` drops.
 */
import { expect, test } from 'vitest';
import { createTestUtil } from '../domUtil.testing.ts';

/**
 * Moves the nodes into a holder, so a fragment passed in is empty afterwards. The removed
 * attributes are set on created elements and would otherwise have to appear in the expected
 * strings.
 */
function htmlOf(content: Node): string {
  const holder = document.createElement('div');
  holder.append(content);
  for (const element of holder.querySelectorAll('*')) {
    for (const name of ['dir', 'rel', 'target', 'draggable']) element.removeAttribute(name);
  }
  return holder.innerHTML;
}

// An image that the page may not load becomes a link with its `alt` as text, as for `a.png`. The
// image with source `x` yields neither an address nor a text, so nothing remains.
test.for([
  ['<b>Open</b> until 5', '<b>Open</b> until 5'],
  ['<img src="x" onerror="document.title=1">', ''],
  ['<script>document.title=1</script><style>b{}</style>Hello', 'Hello'],
  ['<a href="javascript:alert(1)">here</a>', '<a>here</a>'],
  ['<a href=" java\nscript:alert(1)">here</a>', '<a>here</a>'],
  ['<a href="/settings">here</a>', '<a>here</a>'],
  ['<a href="http:/settings">here</a>', '<a>here</a>'],
  ['<a href="tel:+353871" onclick="alert(1)">call</a>', '<a href="tel:+353871">call</a>'],
  ['<p style="position:fixed" id="menu">over all</p>', '<p>over all</p>'],
  ['<p class="yelt-chat-wrapper">over all</p>', '<p>over all</p>'],
  ['<label for="menu">Read on</label>', '<label>Read on</label>'],
  ['<form action="https://evil.example"><input name="password">Sign in</form>', 'Sign in'],
  ['<img src="https://films.example/a.png" alt="The plant">', '<a href="https://films.example/a.png">The plant</a>'],
  ['<iframe src="https://evil.example"></iframe><svg onload="alert(1)"></svg>', ''],
])('the assistant’s markup %j is shown as %j', ([markup, expected]) => {
  expect(htmlOf(createTestUtil().linkify(markup ?? '', { emHTML: true }))).toBe(expected);
});

const link = (address: string, text = address) => `<a href="${address}">${text}</a>`;

test.for([
  ['See https://a.example/x?y=1.', `See ${link('https://a.example/x?y=1')}.`],
  [
    'www.a.example, or http://b.example',
    `${link('https://www.a.example', 'www.a.example')}, or ${link('http://b.example')}`,
  ],
  ['no-www.a.example', 'no-www.a.example'],
  ['<b>1 < 2</b>', '&lt;b&gt;1 &lt; 2&lt;/b&gt;'],
  ['javascript://a.example', 'javascript://a.example'],
])('the user’s text %j is shown as %j', ([text, expected]) => {
  expect(htmlOf(createTestUtil().linkify(text ?? ''))).toBe(expected);
});

test('an address inside a link isn’t linked again', () => {
  const markup = '<a href="https://a.example/">https://a.example/</a>';
  expect(htmlOf(createTestUtil().linkify(markup, { emHTML: true }))).toBe(markup);
});

test('videos play in the message if the page may load their player, and are links otherwise', () => {
  const videoUrl = 'https://youtu.be/aB3';
  const show = (contentHosts: string[], embeddedVideo = true) =>
    createTestUtil({ contentHosts, embeddedVideo }).linkify(videoUrl, { emVideo: true });
  expect(show(['www.youtube.com']).querySelector('iframe')?.src).toBe('https://www.youtube.com/embed/aB3');
  expect(show([]).querySelector('a')?.href).toBe(videoUrl);
  expect(show(['www.youtube.com'], false).querySelector('a')?.href).toBe(videoUrl);

  const videoHub = { host: 'films.example', player: 'https://player.example/' };
  // `contentHosts` names the player's host, not the one in the message, because the frame's
  // address is what gets checked.
  const util = createTestUtil({ contentHosts: ['player.example'], videoHub });
  const content = util.linkify('https://films.example/media/t/1ab', { emVideo: true });
  expect(content.querySelector<HTMLIFrameElement>('.yelt-chat-wtb-wrapper iframe')?.src).toBe(
    'https://player.example/?entry_id=1ab',
  );
});

test('links open as configured by the host', () => {
  const opened: string[] = [];
  const linkHandler = {
    target: 'details',
    // `setLinkTarget` registers this function on the link itself, so `this` is the anchor.
    // Preventing the default keeps the click from opening the address.
    onclick(this: unknown, event: Event) {
      event.preventDefault();
      if (this instanceof HTMLAnchorElement) opened.push(this.href);
    },
  };
  const anchor = createTestUtil({ linkHandler }).createAnchor('https://a.example/1');
  anchor?.click();
  expect(anchor).toMatchObject({ target: 'details', rel: 'noreferrer noopener' });
  expect(opened).toEqual(['https://a.example/1']);
});
