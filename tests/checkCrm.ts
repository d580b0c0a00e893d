// Checks a CRM server the way the app uses it: npm run check-crm -- https://crm.acme.example --user ann.example
// Problems are reported under the headings of docs/crm.md, which explains what the server has to send.
import { parseArgs, styleText } from 'node:util';
import { readFeature, ViewTypes } from 'app/layout/definition.ts';
import { applicationDefinition } from 'definition';
import { SimulatedPhone } from 'platform/simulated';
import { log, model, security, services, startCore, util, webstore } from 'vkcore';

const usage = `npm run check-crm -- <address> --user <name> [--write <type>]

  --write accounts   also creates, changes and deletes a record of this type
  The password is taken from CRM_PASSWORD, or asked for.`;

/** A document that the app reads when a user signs in, and what the app does without it. */
const documents: readonly (readonly [heading: string, path: RegExp, without: string | undefined])[] = [
  ['Reachable', /^\/crmRestApi\/resources\/[^/]+\/?$/, undefined],
  ['User settings', /\/userSettings$/, undefined],
  ['Application definition', /^\/mobileRestApi\/definitions\//, 'uses the packaged definition'],
  [
    'App settings',
    /^\/mobileRestApi\/settings\//,
    "can't work offline, and overwrites what others have changed in the meantime",
  ],
  ['Access', /\/userAccess$/, undefined],
  ['Search', /^\/searchApi\/entities$/, 'searches the records themselves, and offers no saved searches'],
];

/**
 * One request of the app's core, as recorded by startPhone. Status 0 stands for a request that
 * failed without an answer.
 */
interface SentRequest {
  readonly path: string;
  readonly status: number;
}

/**
 * Counts what makes the check fail. Only problem() raises it, so notes leave the exit code at 0.
 */
let problems = 0;
function problem(heading: string, text: string): void {
  problems++;
  console.log(`${styleText('red', '✗')} ${heading}: ${text}`);
}
const good = (heading: string, text: string) => console.log(`${styleText('green', '✓')} ${heading}: ${text}`);
const note = (heading: string, text: string) => console.log(`${styleText('yellow', '–')} ${heading}: ${text}`);

/**
 * The fallback applies to both branches: an Error with an empty message also becomes "it failed".
 */
const reasonOf = (error: unknown) => (error instanceof Error ? error.message : String(error)) || 'it failed';

/** Sends a request that the app makes only in special cases. */
type Call = (path: string, init?: RequestInit) => Promise<Response>;

/** Reads a line without showing it. */
async function askPassword(): Promise<string> {
  process.stdout.write('Password: ');
  // Raw mode stops the terminal from echoing, but also from handling Ctrl+C, Enter and Backspace,
  // so the loop below does this itself. The method exists only on a terminal, hence the optional
  // call for piped input.
  process.stdin.setRawMode?.(true);
  let text = '';
  for await (const part of process.stdin) {
    for (const character of String(part)) {
      // Ctrl+C arrives as a plain character in raw mode and would otherwise become part of the
      // password. 130 is the usual exit code for an interrupted command.
      if (character === '\u0003') process.exit(130);
      if (character === '\r' || character === '\n') {
        process.stdin.setRawMode?.(false);
        process.stdin.pause();
        process.stdout.write('\n');
        return text;
      }
      text = character === '\u007f' ? text.slice(0, -1) : text + character;
    }
  }
  // Reached when the input ends without a line break, as piped input may. What was read until then
  // is the password.
  return text;
}

/** Starts the app's core on a phone without any data. */
async function startPhone(address: URL) {
  const phone = new SimulatedPhone();
  const origin = `https://${address.host}`;
  // The app is given an https origin in any case. For a plain http address, the simulated phone is
  // told which server that origin stands for.
  if (address.protocol === 'http:') phone.http.connectServer(origin, address.origin);
  const requests: SentRequest[] = [];
  // Bound before the property is replaced, so the wrapper below calls the real method and not
  // itself.
  const send = phone.http.send.bind(phone.http);
  // Records the path and status of what the core sends, for checkDocuments. It has to be in place
  // before startCore, or early requests would be missed. Failures are recorded and thrown again,
  // so the core sees the same outcome as without the wrapper.
  phone.http.send = async (request, url, ...others) => {
    const path = new URL(url).pathname;
    try {
      const response = await send(request, url, ...others);
      requests.push({ path, status: response.status });
      return response;
    } catch (error) {
      requests.push({ path, status: 0 });
      throw error;
    }
  };
  startCore(await phone.start());
  webstore.WebStoreFactory.getSessionStore().set('host', `${origin}/`);
  const errors: string[] = [];
  // Collects the core's error messages instead of printing them. The caller gets this same array,
  // so messages logged later appear in it too.
  log.VKCoreLogger.getLogger().error = (...values) => void errors.push(values.map(reasonOf).join(' '));
  return { origin, requests, errors };
}

/**
 * Compares what the core requested with the table of documents. A document that was answered but
 * ignored by the app is a problem in any case. A failed request is a note if the app can do
 * without the document, and a problem if it can't.
 */
function checkDocuments(requests: readonly SentRequest[], errors: readonly string[]): void {
  for (const [heading, path, without] of documents) {
    // The last request counts, so a retry that succeeded hides an earlier failure.
    const request = requests.findLast((each) => path.test(each.path));
    // Finds the message about this document by the path between " from " and the next colon.
    // "Ignored the answer from /a/userAccess: no roles" would yield "/a/userAccess", which belongs
    // to "Access".
    const fault = errors.find((text) => text.startsWith('Ignored') && path.test(/ from (\S+):/.exec(text)?.[1] ?? ''));
    const consequence = without ? `The app ${without}.` : 'The app needs it.';
    if (fault) problem(heading, `${fault}. ${consequence}`);
    // A document that was never requested gets no line at all, because there is no status to
    // judge.
    if (fault || !request) continue;
    const { path: address, status } = request;
    const answer = status === 0 ? 'was not answered' : `was answered with status ${status}`;
    if (status >= 200 && status < 300) good(heading, `${address} (${status})`);
    else (without ? note : problem)(heading, `${address} ${answer}. ${consequence}`);
  }
}

async function checkSignIn(call: Call): Promise<void> {
  const addresses = { browsers: '/crmRestApi/resources/latest/userSettings', phones: '/crmUI/restvklwauth' };
  for (const [devices, path] of Object.entries(addresses)) {
    const { ok, status } = await call(path);
    if (ok) good('Sign-in', `${path} (${status})`);
    else problem('Sign-in', `${path} was answered with status ${status}. Users can't sign in with ${devices}.`);
  }
}

/** Reads the documents that the app asks for only after it has started. */
async function checkScriptsAndTranslations(applicationId: string, call: Call): Promise<void> {
  const heading = 'Scripts and translations';
  const queries = {
    scripts: ['version=&territory=', 'has no rules of your own in its forms'],
    translations: ['type=app&language=en&version=', 'uses its own texts'],
  };
  for (const [name, [query, without]] of Object.entries(queries)) {
    const path = `/mobileRestApi/${name}/${applicationId}`;
    const answer = await call(`${path}?${query}`);
    // A 204 has no body to parse and counts as readable. For other successful answers, a body that
    // can't be parsed becomes undefined and is reported below.
    const isReadable = answer.status === 204 || (answer.ok && (await answer.json().catch(() => undefined)));
    if (isReadable) good(heading, `${path} (${answer.status})`);
    else if (answer.ok) problem(heading, `${path} was answered with something else than JSON`);
    else note(heading, `${path} was answered with status ${answer.status}. The app ${without}.`);
  }
}

/** Reads the first page of a type, and its first record with all child collections. */
async function checkType(resource: string, call: Call, address: URL): Promise<void> {
  const heading = `Records, ${resource}`;
  const provider = new services.RemoteDataProvider();
  const types = await services.MetadataProvider.getInstance();
  const [list, detail] = await Promise.all(
    [util.Constants.LIST_VIEW, util.Constants.DETAIL_VIEW].map((view) => types.getShapeTypeByViewType(resource, view)),
  );
  if (!list || !detail)
    return problem(heading, 'the type needs a shape with the view type "list", and one with "detail"');
  const page = await provider.getPage({ shape: list, queryNames: ['default'], orderBy: 'default', limit: 25 });
  const rows = page.getRows();
  const [first] = rows;
  if (!first) return note(heading, 'the list is empty, so its records were not checked');
  const key = first.getPrimaryKeyValue();
  if (!key) return problem(heading, `the records have no "${list.primaryKey}", which is their key`);
  // A field counts as missing only if it is undefined in all fetched rows, at most 25. One row
  // that has it is enough.
  const missing = [...list.fields.keys()].filter((name) => rows.every((row) => row.get(name) === undefined));
  if (missing.length > 0) {
    note(heading, `no record has ${missing.join(', ')}. That's fine if they are empty, and not if their names differ`);
  }
  const link = provider.findSelfLink(first);
  if (!link) {
    return problem(
      heading,
      'the records have no link with the "rel" "self", so the app can neither open nor save them',
    );
  }
  const { host, pathname } = new URL(link);
  // The query in the other branch goes through call, which resolves paths against the checked
  // address. For links to another host it would ask the wrong server, so it is left out.
  if (host !== address.host) {
    note(heading, `the links with the "rel" "self" lead to ${host}, not to ${address.host}. The app calls them`);
  } else {
    const isText = list.fields.get(list.primaryKey)?.type === 'string';
    // Text keys are quoted and others are not: a key A7 in a field Id gives Id='A7', and a numeric
    // key 7 gives Id=7.
    const condition = `${list.primaryKey}=${isText ? `'${key}'` : key}`;
    // Two rows are enough to tell a single match from several, for instance when the server
    // ignores the condition.
    const query = new URLSearchParams({ q: condition, fields: list.primaryKey, limit: '2' });
    // Dropping the last segment turns the path of a record into that of its collection:
    // /latest/accounts/7 becomes /latest/accounts.
    const { items } = await (await call(`${pathname.replace(/\/[^/]+$/, '')}?${query}`)).json();
    if (items?.length !== 1) problem(heading, `"q=${condition}" must find one record, but found ${items?.length}`);
  }
  await checkTextSearch(resource, first);
  // The list's row is wrapped in the detail shape, so that the refetched record can be checked
  // against that shape's child collections.
  const record = await provider.refetchObject(new model.Row(detail, first.getCurrentValues()));
  if (!record.getEtag() && !record.baseEtag) {
    note(heading, 'the record has no ETag, so the app overwrites what others have changed in the meantime');
  }
  const lost = [...detail.children.keys()].filter((name) => record.get(name) === undefined);
  if (lost.length > 0) problem(heading, `the record lacks the child collections ${lost.join(', ')}`);
  good(
    heading,
    `${rows.length} in the list${page.hasMore ? ', with more to come' : ''}, and one record with its children`,
  );
}

/** Checks that a text search finds the given record, and nothing for a word that no record has. */
async function checkTextSearch(resource: string, row: model.Row): Promise<void> {
  const params = row.getDefinition().queries.get('simpleSearch')?.params ?? [];
  const searched = params.filter(({ operator }) => operator === 'contains');
  // Takes the first searched field in which this record has text. If there is none, a search
  // couldn't be expected to find the record, and the check ends silently.
  const text = searched.map(({ id }) => row.get(id)).find((value) => typeof value === 'string' && value.trim() !== '');
  if (!text) return;
  const search = services.ElasticDataProvider.getInstance();
  const count = async (word: string) => (await search.performBCRestSearch(resource, word)).getRowCount();
  // Only the first word is searched for: "Kerrigan Cold Storage" gives "Kerrigan".
  const [word = ''] = String(text).trim().split(/\s+/);
  // The second word is made up. Rows found for it mean that the server doesn't filter, and then
  // the first count proves nothing either.
  const [found, others] = [await count(word), await count('check-crm-word')];
  if (found === 0) problem(`Records, ${resource}`, `a search for "${word}" with "LIKE" finds nothing`);
  if (others > 0) problem(`Records, ${resource}`, 'the server ignores "LIKE", so each search finds everything');
}

/** Checks that fields find their lists of values. Skips lists that depend on another field. */
async function checkLists(resource: string): Promise<void> {
  const lists = services.LOVDataProvider.getInstance();
  const type = (await services.MetadataProvider.getInstance()).findType(resource);
  for (const { name, lov } of type?.attributes.values() ?? []) {
    const url = lov && (await lists.getLovUrl(resource, name).catch(() => undefined));
    // An opening brace without a dollar sign before it marks a value to be filled in from another
    // field: "q={Type}" is skipped, while "q=${Type}" is checked.
    if (!lov || /(^|[^$])\{/.test(url ?? '')) continue;
    const report = (text: string) => problem('Lists of values', `${resource}, ${name}: ${text}`);
    if (!url) {
      report(`the resource has no link with the "name" "${lov.childRef}"`);
      continue;
    }
    // A failure is turned into its reason, so below a string means that loading failed and an
    // array holds the items.
    const items = await lists.fetchLov(url).catch(reasonOf);
    // The first mapped source is the attribute that the items must have. Only the first item is
    // examined for it.
    const [code = ''] = lov.attributeMap.map(({ source }) => source);
    if (typeof items === 'string') report(`the list can't be loaded (${items})`);
    else if (!items?.length) report('the list is empty');
    else if (!(code in (items[0] ?? {}))) report(`its items have no "${code}"`);
  }
}

/** Templates whose fields are always attributes of the record itself. */
const ownTemplates = ['mstyle103', 'mstyle104', 'mstyle111'];

/** Types whose forms also show fields of other records, and fields without an attribute. */
const typesWithFreeForms = ['wrapUps', 'conversationMessages'];

/** Checks that the menu has entries, and that the type's shapes contain the fields of its lists, pages and forms. */
async function checkLayouts(resource: string): Promise<void> {
  const types = await services.MetadataProvider.getInstance();
  const feature = await services.FeatureDefinitionProvider.getInstance().getFeature(resource);
  if (!feature) return note('The definition', `"features" has no entry for ${resource}, so the menu doesn't show them`);
  // A field is reported only if both shapes lack it. Being in either the list or the detail shape
  // is enough.
  const shapes = await Promise.all(
    [util.Constants.LIST_VIEW, util.Constants.DETAIL_VIEW].map((view) => types.getShapeTypeByViewType(resource, view)),
  );
  for (const { type, layouts } of readFeature(feature).views) {
    if (type === ViewTypes.EDIT && typesWithFreeForms.includes(resource)) continue;
    const sections = layouts.flatMap(({ fieldSets = [] }) => fieldSets);
    // Field sets with other templates, or bound to a child or another entity, are left out, as are
    // single fields with a childName. Their names needn't be attributes of this type, so they
    // would be reported wrongly.
    const missing = sections
      .filter(
        ({ props = {} }) => ownTemplates.includes(props.template ?? '') && !props.childName && !props.targetEntity,
      )
      .flatMap(({ fields = [] }) => fields.filter(({ props }) => !props?.childName))
      .map(({ name }) => name)
      .filter((name) => !shapes.some((shape) => shape?.fields.has(name)));
    const text = `"${type}" of ${resource} leaves out ${missing.join(', ')}, which no shape of the type has`;
    if (missing.length > 0) note('The definition', text);
  }
}

/** Checks that record pages can list related records: by an attribute, or by a query named after the parent's type. */
async function checkRelations(resource: string): Promise<void> {
  const types = await services.MetadataProvider.getInstance();
  const type = await types.getType(resource);
  for (const [name, { type: kind, targetKey }] of type?.getRelationships() ?? []) {
    if (kind !== '12m') continue;
    const related = await types.getShapeTypeByViewType(name, util.Constants.LIST_VIEW);
    // Either way of finding the related records is enough, so the note appears only if both are
    // missing. A related type without a list shape is skipped.
    if (related && !related.queries.has(resource) && !related.typeDefinition.attributes.has(targetKey)) {
      const missing = `neither the attribute "${targetKey}" nor a query named "${resource}"`;
      note('Related records', `"${name}" has ${missing}, so pages of ${resource} can't list them`);
    }
  }
}

/** Checks what protects the changes of several users: conditional writes, and batches. */
async function checkConflicts(heading: string, path: string, attribute: string, call: Call): Promise<void> {
  const payload = { [attribute]: 'check-crm' };
  const headers = { 'if-match': '"outdated"' };
  // 412 (Precondition Failed) is the answer to an If-Match that no longer fits. Any other status
  // means that the outdated tag wasn't recognized as such.
  const { status } = await call(path, { method: 'PATCH', headers, body: JSON.stringify(payload) });
  if (status !== 412) {
    note(heading, `an outdated "If-Match" was answered with status ${status}, not 412, so users overwrite each other`);
  }
  const parts = [{ id: 'part0', path, operation: 'update', payload }];
  const batch = await call('/crmRestApi/resources/latest', { method: 'POST', body: JSON.stringify({ parts }) });
  const answer = batch.ok ? await batch.json() : undefined;
  // The server must return the part under the id it was sent with. A failed batch isn't parsed and
  // ends up here as well.
  if (answer?.parts?.[0]?.id !== 'part0') {
    problem('Children and batch', `a batch was answered with status ${batch.status}, and without its part`);
  }
}

/**
 * Creates a record, reads it back, changes it, reads it again, and deletes it. The returns before
 * the first commit leave nothing behind on the server.
 */
async function checkWrites(resource: string, call: Call): Promise<void> {
  const heading = `Writes, ${resource}`;
  const types = await services.MetadataProvider.getInstance();
  if (!types.findType(resource)) return problem(heading, 'the definition has no type with this "resourceName"');
  const manager = new services.DataManager();
  const provider = new services.RemoteDataProvider();
  const row = await manager.createRow(resource, util.Constants.DETAIL_VIEW);
  // Only free text that can be updated will do, because a field with a list of values might refuse
  // "check-crm".
  const texts = [...row.getDefinition().fields.values()].filter(({ type, isLov, updatable }) => {
    return type === 'string' && !isLov && updatable;
  });
  const mandatory = texts.filter(({ mandatory }) => mandatory);
  const [name] = mandatory.length > 0 ? mandatory : texts;
  if (!name) return problem(heading, 'the type has no text that can be changed');
  // All mandatory texts are filled, or else the first text alone. The field in "name" is in both
  // cases among them, and is the one that is changed and compared later.
  for (const attribute of mandatory.length > 0 ? mandatory : [name]) row.put(attribute.name, 'check-crm');
  const created = await manager.commitRow(row);
  // From here on the record exists on the server, so the finally block removes it even if a check
  // throws.
  try {
    // Reads the record again instead of relying on the result of the commit, which could merely
    // repeat what was sent.
    const stored = await provider.refetchObject(created);
    if (stored.get(name.name) !== 'check-crm') problem(heading, `the new record lacks the sent "${name.name}"`);
    created.put(name.name, 'check-crm, changed');
    await manager.commitRow(created);
    const changed = await provider.refetchObject(created);
    if (changed.get(name.name) !== 'check-crm, changed') problem(heading, 'the change was accepted, but not stored');
    const path = new URL(provider.findSelfLink(changed) ?? '').pathname;
    const query = new URLSearchParams({ q: `ConflictId='${created.get('ConflictId')}'`, limit: '2' });
    const { items } = await (await call(`${path.replace(/\/[^/]+$/, '')}?${query}`)).json();
    if (items?.length !== 1) {
      problem(heading, 'the record can\'t be found by its "ConflictId", so a lost answer may create it twice');
    }
    await checkConflicts(heading, path, name.name, call);
  } finally {
    // checkConflicts may have changed the record behind the back of "created", so the current
    // state is fetched before deleting.
    await provider.deleteObject(await provider.refetchObject(created));
  }
  good(heading, `record ${created.getPrimaryKeyValue()} was created, changed and deleted`);
}

/**
 * Starts the core as a signing-in user would, reports the documents it read, and then checks one
 * type after another. The write test comes last, and only if a type was given.
 */
async function check(address: URL, userName: string, writtenType: string | undefined): Promise<void> {
  const password = process.env.CRM_PASSWORD ?? (await askPassword());
  const { origin, requests, errors } = await startPhone(address);
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
    getDefaultAppDefinition: async () => applicationDefinition(),
  });
  const credentials = Buffer.from(`${userName}:${password}`).toString('base64');
  const manager = security.AuthenticationManager.getInstance();
  // Uses fetch directly instead of the phone's connection, so these requests don't show up in
  // "requests". Headers from init come last and can replace the defaults.
  const call: Call = (path, init) => {
    const headers = { authorization: `Basic ${credentials}`, 'content-type': 'application/json', ...init?.headers };
    return fetch(new URL(path, address), { ...init, headers });
  };
  const properties = { host: new URL(origin).host, userName, authHeaders: { Authorization: `Basic ${credentials}` } };
  // The error is kept instead of reported at once, so that the documents are listed first. They
  // often show why the start failed.
  let startError: unknown;
  try {
    await manager.bootstrap(Object.assign(new model.VKCoreProperties(), properties));
    await manager.upToDate;
    await services.ElasticEntityHandler.getInstance()
      .createEntitiesMap()
      .catch(() => undefined);
  } catch (error) {
    startError = error;
  }
  checkDocuments(requests, errors);
  if (startError) {
    // One 401 among the recorded requests is enough to blame the credentials, whatever the error
    // itself says.
    const isRefused = requests.some(({ status }) => status === 401);
    const reason = isRefused ? 'the server refuses this user name and password' : reasonOf(startError);
    problem('Sign-in', `the app can't start: ${reason}`);
    for (const text of new Set(errors)) console.log(`    ${text}`);
    return;
  }
  await checkSignIn(call);
  const { applicationId, typeLib } = (await services.MetadataProviderFactory.getInstance()).getAppDefinition();
  await checkScriptsAndTranslations(applicationId, call);
  for (const { type } of typeLib.types) {
    // Emptied in place, because the logger keeps writing to this very array. The messages printed
    // for a type are then its own.
    errors.length = 0;
    // An error ends the remaining checks of this type only, and the next type is still checked.
    try {
      await checkType(type.resourceName, call, address);
      await checkRelations(type.resourceName);
      await checkLists(type.resourceName);
      await checkLayouts(type.resourceName);
    } catch (error) {
      problem(`Records, ${type.resourceName}`, reasonOf(error));
      for (const text of new Set(errors)) console.log(`    ${text}`);
    }
  }
  if (writtenType) {
    await checkWrites(writtenType, call).catch((error) => problem(`Writes, ${writtenType}`, reasonOf(error)));
  }
}

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { user: { type: 'string' }, write: { type: 'string' }, help: { type: 'boolean' } },
});
const [address = ''] = positionals;
// A missing user or an address that can't be parsed ends with code 2, which keeps wrong usage
// apart from 1 for problems found.
if (!values.user || !URL.canParse(address)) {
  console.log(usage);
  process.exit(2);
}
await check(new URL(address), values.user, values.write);
console.log(
  problems > 0 ? `\nProblems: ${problems}. docs/crm.md explains each heading.` : '\nThe app can use this server.',
);
// Exits explicitly, so timers or connections that the started core may still hold can't keep the
// command running.
process.exit(problems > 0 ? 1 : 0);
