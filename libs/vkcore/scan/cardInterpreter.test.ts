/*
 * Runs whole card texts through `CardInterpreter` on a simulated phone and compares the fields it
 * returns. The job title matcher and the account search are replaced, so the results depend on the
 * text, the email address and the user's territory. Each test goes through `read`, which stores
 * the user's settings before it parses, and gets a fresh runtime that ends afterwards.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { UserSettingsProvider } from '../definition/user/userSettingsProvider.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { startCore } from '../start.ts';
import { CardInterpreter } from './cardInterpreter.ts';
import { JobTitleMatcher } from './jobTitleMatcher.ts';
import { ScanAccountProvider } from './scanAccountProvider.ts';

let runtime: Runtime;

beforeEach(async () => {
  runtime = startCore(await new SimulatedPhone().start());
  // Knows a single title and answers others with an empty string, as the real matcher does when
  // nothing is similar enough.
  vi.spyOn(JobTitleMatcher.prototype, 'findExactMatch').mockImplementation(async (_field, text) =>
    text === 'Sales Manager' ? text : '',
  );
  // No account is found by default, so the expected fields contain none unless a test sets its own
  // answer.
  vi.spyOn(ScanAccountProvider.prototype, 'fetchAccountRecord').mockResolvedValue(undefined);
});

afterEach(() => {
  // The spies sit on prototypes, which outlive a runtime. Ending the runtime alone would not
  // remove them.
  vi.restoreAllMocks();
  runtime.end();
});

async function read(lines: readonly string[], Territory = 'EMEA, US') {
  UserSettingsProvider.getInstance().setUserSettings({ UserName: 'Kim', Territory });
  const fields = await CardInterpreter.getInstance().parseContactInformation(lines.join('\n'));
  // An empty text gives undefined, which `Object.fromEntries` would reject with an error.
  return fields && Object.fromEntries(fields);
}

const harbor = ['500 Harbor Blvd, Suite 100', 'Redwood City, CA 94065'];

it('reads a whole card', async () => {
  const account = { accountName: 'Acme', accountPartyId: '7', accountPartyNumber: 'A-7' };
  // Overrides the default answer for this test, and keeps the mock to check its arguments below.
  const find = vi.mocked(ScanAccountProvider.prototype.fetchAccountRecord).mockResolvedValue(account);
  const lines = [
    'Jane Doe',
    'Sales Manager',
    'Acme Inc',
    ...harbor,
    'Tel: (212) 555-0123',
    'Email: Jane . Doe @ acme . com',
  ];
  expect(await read(lines)).toEqual({
    Name: 'Jane Doe',
    FirstName: 'Jane',
    LastName: 'Doe',
    JobTitle: 'Sales Manager',
    Organization: 'Acme Inc',
    AddressLine1: '500 Harbor Blvd',
    AddressLine2: 'Suite 100',
    City: 'Redwood City',
    State: 'CA',
    PostalCode: '94065',
    PhoneNumber: '2125550123',
    EmailAddress: 'jane.doe@acme.com',
    AccountName: 'Acme',
    AccountPartyId: '7',
    AccountPartyNumber: 'A-7',
  });
  // The search gets the city and state, so the address must have been read before it starts.
  expect(find).toHaveBeenCalledWith('Acme Inc', 'Redwood City', 'CA');
});

const [one, two, three] = ['(212) 555-0123', '(212) 555-0177', '(212) 555-0188'];

// Rows without a territory pass undefined, so `read` uses its default. With "IE", "+353 87 123
// 4567" becomes the local "0871234567", while a "+1" number keeps its country code. Three numbers
// after one label give a phone and a mobile number, and the third is dropped.
it.each<[string, string[], Record<string, string>, string?]>([
  ['a label for each number', [`T ${one} F ${two}`], { PhoneNumber: '2125550123', FaxNumber: '2125550177' }],
  [
    'more numbers than labels',
    [`Tel ${one} ${two} ${three}`],
    { PhoneNumber: '2125550123', MobileNumber: '2125550177' },
  ],
  ['a later number of a kind', [`Tel ${one}`, `Work ${two}`], { PhoneNumber: '2125550177' }],
  ['a label that says nothing', [`Info ${one}`], { PhoneNumber: '2125550123' }],
  ['an extension', [`Office: ${one}/23`], { PhoneNumber: '2125550123' }],
  [
    'numbers that begin with 0',
    ['Tel 021 427 1234', 'M +353 87 123 4567'],
    { PhoneNumber: '0214271234', MobileNumber: '0871234567' },
    'IE',
  ],
  ['a number of another country', ['Tel +1 212 555 0123'], { PhoneNumber: '+12125550123' }, 'IE'],
  [
    'an address with its lines in reverse order',
    harbor.toReversed(),
    {
      AddressLine1: '500 Harbor Blvd',
      AddressLine2: 'Suite 100',
      City: 'Redwood City',
      State: 'CA',
      PostalCode: '94065',
    },
  ],
  ['a state of two words and a long code', ['New York 10001-1234'], { State: 'New York', PostalCode: '10001-1234' }],
  ['a street with accents', ['5 Rue de la Gaîté'], { AddressLine1: '5 Rue de la Gaîté' }],
  ['no street', ['500  Harbor Blvd'], {}],
])('reads %s', async (_case, lines, fields, territory) => {
  // `toEqual` also fails on additional fields. The row with two spaces after "500" therefore
  // proves that nothing at all is read from that line.
  expect(await read(lines, territory)).toEqual(fields);
});

// In the first row the company is "acme" from the domain, not the line "ACME Corporation". The
// second has its label stuck to the address, and a domain whose owner comes before "co.uk".
it.each([
  [['Jane Doe', 'ACME Corporation'], 'jane.doe@acme.com', 'Jane', 'Doe', 'acme'],
  [['JANE DOE', 'Acme Ltd'], 'EmailJane.Doe@acme.co.uk', 'Jane', 'Doe', 'Acme Ltd'],
  [['Mary Ann Van Dyke', 'Acme'], 'mvandyke@mail.acme.com', 'Mary Ann Van', 'Dyke', 'Acme'],
  [['Seán Ó Briain', 'Acme'], 'sean.obriain@acme.ie', 'Seán Ó', 'Briain', 'Acme'],
  [['ANNE-MARIE O’BRIEN', 'Acme'], 'am.obrien@acme.ie', 'Anne-Marie', 'O’Brien', 'Acme'],
  [['Cher', 'Acme'], 'cher@acme.com', 'Cher', undefined, 'Acme'],
])('reads %j and %s as %s %s of %s', async (lines, email, FirstName, LastName, Organization) => {
  // Compares only the listed fields. For "Cher" the last name is left out of the comparison.
  expect(await read([...lines, email])).toMatchObject({ FirstName, ...(LastName && { LastName }), Organization });
});

it.each([
  ['the name was misread', ['Sales Manager', 'Refrigeration for everyone'], 'juergen.groessl@mueller.example'],
  ['the address is that of a department', ['Sales Manager', 'Jane Doe'], 'sales@acme.com'],
])('takes no other line for the name if %s', async (_case, lines, email) => {
  expect(await read([...lines, email])).not.toHaveProperty('Name');
});

it('reads no name without an email address, and nothing from an empty text', async () => {
  // Without an address, `expectEmail` throws in the steps for the company and the name, so both
  // lines go unused. An empty text returns before any step runs.
  expect(await read(['Jane Doe', 'Acme Inc'])).toEqual({});
  expect(await read([''])).toBeUndefined();
});
