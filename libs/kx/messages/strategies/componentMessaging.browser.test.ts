/*
 * Runs the messaging classes against a real input element in a browser, with a small control and a
 * custom strategy standing in for full widgets. Both push entries to one shared list, so a test
 * can check which steps ran and in which order. The setup empties that list and registers the
 * custom strategy before each test, and the teardown undoes the registration. The tests follow a
 * control through activation, updates, changed options and deactivation, reading the outcome from
 * the element's classes and ARIA attributes.
 */
import {
  BaseComponent,
  type BaseOptions,
  ComponentMessaging,
  ComponentValidity,
  createWidget,
  type MessagedControl,
  type MessagingContent,
  MessagingStrategy,
} from 'kxs/kxcomponentcore';
import { ComponentMessage, Message } from 'kxs/kxmessaging';
import { afterEach, beforeEach, expect, it } from 'vitest';

interface FieldOptions extends BaseOptions {
  displayOptions?: object;
  placeholder?: string;
  labelHint?: string;
}

/** Calls to strategies and controls. */
const calls: string[] = [];

class Field extends BaseComponent<FieldOptions> implements MessagedControl {
  static override readonly widgetName = 'kxTestMessagedField';

  _getResolvedUserAssistance(): string {
    return 'displayOptions';
  }

  /**
   * The planner never accepts "none" for a label, so it falls back to the "none" strategy, which
   * is planned anyway.
   */
  _ResolveLabelEdgeStrategyType(): string {
    return 'none';
  }

  _getValidatorHintsMC(): MessagingContent {
    calls.push('gather hints');
    return { validatorHint: ['Up to 5 letters'] };
  }

  _initAsyncValidatorMessagingHint(): void {
    calls.push('fetch hints');
  }
}

class NoteStrategy extends MessagingStrategy<Field> {
  readonly #note = document.createElement('p');

  override activate(messaging: ComponentMessaging<Field>): void {
    super.activate(messaging);
    this.GenerateIdIfNeeded(this.#note);
    // Adds the reference twice on purpose: the test expects the id only once in aria-describedby.
    for (let count = 0; count < 2; count++) this.AddAriaDescribedByForInlineMessaging(this.#note);
    calls.push(`note for ${this.GetComponent()?.widgetName}`);
  }

  override update(): void {
    // The arguments are evaluated before the push, so the entries for gathering and fetching hints
    // land in the list ahead of this one.
    calls.push([...this.GetMessages().map(({ summary }) => summary), ...this.GetValidatorHints()].join());
  }

  override deactivate(): void {
    this.RemoveAriaDescribedByForInlineMessaging(this.#note);
    super.deactivate();
  }
}

let input: HTMLInputElement;
let restore: () => void;

beforeEach(() => {
  input = document.createElement('input');
  document.body.append(input);
  // The class registry is shared by the whole module, so a registration that isn't undone would
  // leak into the next test.
  restore = ComponentMessaging.registerMessagingStrategy('notewindow', NoteStrategy);
  calls.length = 0;
});

afterEach(() => {
  restore();
  input.remove();
});

const { ERROR, WARNING } = Message.SEVERITY_LEVEL;

it('marks a field by its most severe visible message', () => {
  const field = createWidget(Field, input, {});
  const messaging = new ComponentMessaging(field);
  const validityState = new ComponentValidity([]);
  messaging.activate(input, [input], { validityState });
  const hidden = new ComponentMessage('Required', '', ERROR, { display: 'hidden' });
  // The hidden error is filtered out, so alone it leaves the field valid, and next to a warning
  // only the warning counts. The last, empty list checks that earlier marks are cleared.
  const states = [[hidden], [hidden, new Message('Long', '', WARNING)], [new Message('Wrong')], []].map((messages) => {
    validityState.update(messages);
    messaging.update({ validityState });
    return `${input.classList} ${input.ariaInvalid}`;
  });
  expect(states).toEqual([
    'kx-component-initnode false',
    'kx-component-initnode kx-warning false',
    'kx-component-initnode kx-invalid true',
    'kx-component-initnode false',
  ]);
  // Makes the field invalid again, so that deactivation has marks to remove.
  validityState.update([new Message('Wrong')]);
  messaging.update({ validityState });
  messaging.deactivate();
  expect([input.className, input.ariaInvalid]).toEqual(['kx-component-initnode', null]);
});

it("shows the converter's hint as the placeholder, and keeps it when there is no hint anymore", () => {
  const field = createWidget(Field, input, { displayOptions: { converterHint: 'placeholder' } });
  const messaging = new ComponentMessaging(field);
  messaging.activate(input, [input], { converterHint: 'dd.mm.yy' });
  expect(field.option('placeholder')).toBe('dd.mm.yy');
  // An empty hint still counts as changed content, so the strategy is updated, but it returns
  // before writing the option.
  messaging.update({ converterHint: '' });
  expect(field.option('placeholder')).toBe('dd.mm.yy');
});

it('changes its strategies when the options change', () => {
  const field = createWidget(Field, input, { displayOptions: { messages: 'none' } });
  const messaging = new ComponentMessaging(field);
  const validityState = new ComponentValidity([new Message('Wrong')]);
  messaging.activate(input, [input], { validityState });
  // Stands for a reference that someone else has set, which must survive both adding and removing
  // the note.
  input.setAttribute('aria-describedby', 'other');
  field.option('displayOptions', { messages: 'notewindow' });
  // The second call takes the reactivation path. Its empty content keeps the validity state from
  // the first call, which is why "Wrong" is still reported below.
  messaging.activate(input, [input], {});
  expect(input.getAttribute('aria-describedby')).toMatch(/^other kxms_\d+$/);
  messaging.update({});
  messaging.update({});
  expect(calls).toEqual([
    'note for kxTestMessagedField',
    'gather hints',
    'fetch hints',
    'Wrong,Up to 5 letters',
    'Wrong,Up to 5 letters',
  ]);
  // Drops the note strategy, which removes its own reference. The "none" strategy stays active
  // throughout, so aria-invalid keeps its value.
  field.option('displayOptions', {});
  messaging.activate(input, [input], {});
  expect([input.getAttribute('aria-describedby'), input.ariaInvalid]).toEqual(['other', 'true']);
});
