/*
 * Builds the chat window from the assistant's own components and fills it with sample messages,
 * notices or a web page, without starting a conversation. All components share one `DOMUtil`,
 * which carries the settings and the prefix of the class names. A choice first closes the web view
 * and the banner and then runs its sample. Themes only switch classes on the root, so the content
 * stays as it is.
 */
import { parts } from 'bot';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { chatMessages } from './samples/chatMessages.ts';
import './chatMessages.css';

const themes = { Default: 'default', Classic: 'classic', Dark: 'fernwick-dark' } as const;

const { DOMUtil, MESSAGE_SIDE, MessageComponentFactory, mergeSettings } = parts;

export const piece: Piece = {
  title: 'Messages in the chat window',
  render(host) {
    // Allows no other hosts, like the content policy of this page.
    const settings = mergeSettings({ URI: 'assistant.example', contentHosts: [] }, []);
    const util = new DOMUtil(settings);
    const sheet = new CSSStyleSheet();
    // The rules need the prefix of `util`, or they wouldn't match the elements that it creates.
    sheet.replaceSync(parts.prefixClasses(parts.style, util.cssPrefix));
    // The sheet applies to the whole document and not just to this piece, so the returned function
    // has to take it out again.
    document.adoptedStyleSheets.push(sheet);
    const lastEvent = make('output');
    const webView = new parts.WebViewComponent(util);
    // A new sample replaces only the content of this innermost element. The pane, the scroller and
    // the web view beside it are built once and stay.
    const conversation = util.createDiv(['conversation-container']);
    const pane = util.createDiv(['conversation-pane']);
    pane.append(conversation);
    const scroller = util.createDiv(['conversation']);
    scroller.append(pane);
    const widget = util.createDiv(['widget', 'flex', 'col']);
    widget.append(scroller, webView.render());
    const root = util.createDiv(['wrapper', 'embedded']);
    const opened = util.createDiv(['open']);
    opened.append(widget);
    root.append(opened);
    const banner = new parts.Banner(util, {
      icon: util.getIcon('warn'),
      text: 'Your current location is unavailable.',
      closeText: 'Dismiss',
    });
    const frame = make('div', { className: 'sample-chat' }, root);

    const show = (name: string) => {
      // A name without samples gives an empty list, which clears the conversation.
      const blocks = (chatMessages[name] ?? []).map((message) => {
        const component = MessageComponentFactory.fromMessage(util, message, {
          webviewLinkHandler: webView.linkHandler,
        });
        component.onActionClick = ({ type, label, payload }) => {
          // `JSON.stringify` returns undefined if there is no payload. The fallback keeps that
          // word out of the output.
          lastEvent.value = `${type}: ${label} ${JSON.stringify(payload) ?? ''}`;
        };
        // Only the presence of `source` decides on the side, whatever its value: messages that
        // have it go to the left, the others to the right.
        const side = 'source' in message ? MESSAGE_SIDE.LEFT : MESSAGE_SIDE.RIGHT;
        return parts.wrapMessageBlock(util, side, component.render());
      });
      conversation.replaceChildren(...blocks);
    };
    const showNotices = () => {
      const typing = new parts.TypingIndicatorComponent(util);
      const time = new parts.RelativeTimestampComponent(util);
      const failure = {
        title: 'Offer.pdf - Upload Failed.',
        text: 'Unsupported file type.',
        icon: util.getIcon('error'),
      };
      conversation.replaceChildren(
        parts.createLoadingMessage(util, MESSAGE_SIDE.RIGHT, 'Compressor room.jpg'),
        parts.createNotice(util, MESSAGE_SIDE.RIGHT, failure),
        time.render(),
      );
      time.refresh('user');
      // Comes after `replaceChildren`, which would otherwise remove the indicator from the
      // conversation again.
      typing.append(conversation);
      banner.show(scroller);
    };

    const names = Object.keys(chatMessages);
    const otherSamples: Readonly<Record<string, () => void>> = {
      Notices: showNotices,
      // Like some websites, this page can't be shown in a frame. The window offers a link instead.
      'Embedded web page': () => webView.open(location.href),
    };
    const chooseTheme = (name: string) => {
      for (const [label, theme] of Object.entries(themes)) {
        // Compares labels, so exactly one theme is on: "Dark" adds the class for "fernwick-dark"
        // and removes those for "default" and "classic".
        root.classList.toggle(util.cssClass(theme), label === name);
      }
    };
    host.append(
      choice([...names, ...Object.keys(otherSamples)], (name) => {
        // Replacing the messages doesn't affect these two, so they would stay over the next
        // sample. They are closed at every choice, even if neither is open.
        webView.close();
        banner.close();
        // A name that isn't among the special samples belongs to the messages.
        (otherSamples[name] ?? (() => show(name)))();
      }),
      choice(Object.keys(themes), chooseTheme),
      frame,
      lastEvent,
    );
    // Sets the first theme and sample directly, since nothing is open yet that a choice would have
    // to close.
    chooseTheme('Default');
    show(names[0] ?? '');
    return () => {
      util.destroy();
      document.adoptedStyleSheets = document.adoptedStyleSheets.filter((each) => each !== sheet);
    };
  },
};
