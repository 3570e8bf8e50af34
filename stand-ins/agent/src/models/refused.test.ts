/*
 * Checks how a provider's error text is turned into the parts of a request it refused, and how
 * that refusal is told to the user. The table feeds one message at a time through refusedBy
 * against a shared conversation and tool list, and the last test hands tellRefused a ready-made
 * map, so neither test depends on the other.
 */
import { expect, test } from 'vitest';
import { ModelCallError } from './model';
import type { ConversationEntry } from './model';
import { refusedBy, tellRefused } from './refused';

/**
 * Order matters: messages that give a position count from zero, so tools[2] must be crm_put and
 * tools.1 must be crm_get.
 */
const tools = ['read', 'crm_get', 'crm_put'].map((name) => ({ name }));
const media = [{ mime: 'image/png' }, { mime: 'application/pdf' }].map(({ mime }) => ({
  type: 'media' as const,
  mime,
  data: '',
}));
/**
 * Holds both an image and a PDF, so the rows expecting pictures and those expecting files run
 * against the same content.
 */
const conversation: ConversationEntry[] = [{ role: 'user', content: media }];

test.each([
  ['tools.1.custom.input_schema: JSON schema is invalid.', ['tool crm_get']],
  [
    '* Request.tools[0].function_declarations[1].parameters: one\n* Request.tools[0].function_declarations[2].parameters: two',
    ['tool crm_get', 'tool crm_put'],
  ],
  ["Invalid schema for function 'crm_put': 'any' is not valid.", ['tool crm_put']],
  ["because `crm_put` functionDeclaration `parameters.id` schema didn't specify the schema type", ['tool crm_put']],
  ["Invalid 'tools': array too long. Expected an array with maximum length 2, but got 3 instead.", ['tools beyond 2']],
  ["'tools' : maximum number of items is 2", ['tools beyond 2']],
  ["Invalid 'tools[2].name': string too long. Expected a string with maximum length 2.", ['tool crm_put']],
  ['[{"loc": ["body", "tools", 2, "function"], "msg": "Field required"}]', ['tool crm_put']],
  ["'file part media type application/pdf' functionality not supported.", ['files']],
  ["'Non-image file content parts' functionality not supported.", ['files']],
  ['Only images and PDF file parts are supported', ['files']],
  ["'content' objects must have a 'type' field that is either 'text' or 'image_url'.", ['files']],
  ['Unsupported MIME type: image/heic', ['pictures']],
  ['Specified using the image/png media type, but the image appears to be a image/jpeg image', ['pictures']],
  ['Invalid MIME type. Only image types are supported.', ['files']],
  ['cannot identify image file <_io.BytesIO object at 0x7f>', ['pictures']],
  // These name no odd tool.
  ['Function call is missing a thought_signature, function call `default_api:read`.', []],
  ['Tool call validation failed: parameters for tool read did not match schema', []],
])('"%s" speaks of %o', (message, named) => {
  // Rows expecting an empty list pass whenever isNamed is false, whatever what then holds.
  const failure = new ModelCallError({ message, statusCode: 400, metadata: { url: '' } });
  const { what, isNamed } = refusedBy(failure, { conversation, tools });
  expect(isNamed ? what : []).toEqual(named);
});

// slice(1) drops read, leaving two tools. Each gets its own error object with equal text, yet the
// reason must appear once, after both names.
test('why tools are left out is told once, however many the provider names', () => {
  const failureOf = () => new ModelCallError({ message: 'tools.1 is odd.', statusCode: 400, metadata: { url: '' } });
  const refused = new Map(tools.slice(1).map(({ name }) => [`tool ${name}` as const, failureOf()]));
  expect(tellRefused(refused, conversation, { providerID: 'own', modelID: 'small' })).toBe(
    'The model goes on without the tool crm_get, the tool crm_put, refused by its provider: tools.1 is odd.',
  );
});
