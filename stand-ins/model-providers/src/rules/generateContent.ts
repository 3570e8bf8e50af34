// What the generateContent format refuses.
import type { Rule } from '../formats/Format';
import type { ContentBody, ContentPart, Schema } from '../formats/generateContent';
import { typeOfPicture } from '../pictures';
import { refuse } from '../Refusal';
import { isSigned } from '../signatures';

type ContentRule = Rule<ContentBody>;

/**
 * One string split at blanks when a body is checked, so a new field is added as one more word in
 * camel case.
 */
const FIELDS =
  'contents systemInstruction tools toolConfig safetySettings generationConfig cachedContent serviceTier labels model store';
const SCHEMA_FIELDS =
  'type format title description nullable enum maxItems minItems properties required minProperties maxProperties minLength maxLength pattern example anyOf propertyOrdering default items minimum maximum';

const TYPES = /^(string|number|integer|boolean|array|object|null)$/i;

/**
 * An empty place drops the "at" clause, which is how knownFields reports a key at the top of the
 * body.
 */
const unknown = (key: string, place: string) =>
  `Invalid JSON payload received. Unknown name "${key}"${place && ` at '${place}'`}: Cannot find field.`;

/**
 * Lets both spellings of a top-level key pass: `system_instruction` becomes `systemInstruction`
 * and is then found in FIELDS. An underscore at the very end has no letter after it and stays, so
 * `tools_` is unknown.
 */
const camelCase = (key: string) => key.replace(/_(.)/g, (_match, letter: string) => letter.toUpperCase());

const knownFields: ContentRule = (body) => {
  const odd = Object.keys(body).find((key) => !FIELDS.split(' ').includes(camelCase(key)));
  if (odd) refuse(unknown(odd, ''));
  for (const [i, { functionDeclarations = [] }] of (body.tools ?? []).entries()) {
    for (const [j, { name, parameters }] of functionDeclarations.entries()) {
      const place = `tools[${i}].function_declarations[${j}]`;
      // One leading character and up to 63 more make the 64 that the message speaks of. A name
      // that starts with a digit or a dash fails on its first character.
      if (!/^[a-zA-Z_][\w.:-]{0,63}$/.test(name)) {
        refuse(
          `* GenerateContentRequest.${place}.name: Invalid function name. Must start with a letter or an underscore. Must be alphameric (a-z, A-Z, 0-9), underscores (_), dots (.), colons (:), or dashes (-), with a maximum length of 64.`,
        );
      }
      checkSchema(parameters, `${place}.parameters`);
    }
  }
};

/**
 * Checks the schema's own fields, then calls itself for properties, choices and items, lengthening
 * the place on the way so that a refusal points at the nested schema. A missing or non-object
 * schema ends the descent, which is why the callers can pass `items` or `parameters` without
 * looking.
 */
function checkSchema(schema: Schema | undefined, place: string): void {
  if (typeof schema !== 'object' || schema === null) return;
  // Keys are compared as they stand here, without camelCase, so `any_of` is refused although
  // `anyOf` is known. `additionalProperties` is not in the list and is refused too.
  const odd = Object.keys(schema).find((key) => !SCHEMA_FIELDS.split(' ').includes(key));
  if (odd) refuse(unknown(odd, place));
  // A missing type passes, and case does not matter. A list such as ['string', 'null'] is turned
  // into "string,null" by the test and fails, so nullability has to come through `nullable`.
  if (schema.type !== undefined && !TYPES.test(schema.type)) {
    refuse(
      `Invalid value at '${place}.type' (type.googleapis.com/google.ai.generativelanguage.v1beta.Type), "${schema.type}"`,
    );
  }
  // A schema with `enum` but no type is refused as well, because the missing type is tested as an
  // empty string.
  if (schema.enum && !/^string$/i.test(schema.type ?? ''))
    refuse(`* GenerateContentRequest.${place}.enum: only allowed for STRING type`);
  // The place names a property by its position, not its key: the second one is reported as
  // `properties[1].value`.
  for (const [i, property] of Object.values(schema.properties ?? {}).entries())
    checkSchema(property, `${place}.properties[${i}].value`);
  for (const [i, choice] of (schema.anyOf ?? []).entries()) checkSchema(choice, `${place}.any_of[${i}]`);
  checkSchema(schema.items, `${place}.items`);
}

/**
 * Tests for undefined rather than truthiness, so a part with an empty text still counts as a text
 * part.
 */
const has = (kind: keyof ContentPart) => (part: ContentPart) => part[kind] !== undefined;

/**
 * Compares each turn with the one directly before it, by the number of calls there and of
 * responses here.
 */
const turnsInOrder: ContentRule = ({ contents }) => {
  for (const [i, { role, parts }] of contents.entries()) {
    if (!/^(user|model)$/.test(role)) refuse('Please use a valid role: user, model.');
    if (!parts?.length) refuse(`* GenerateContentRequest.contents[${i}].parts: contents.parts must not be empty.`);
    const calls = parts.filter(has('functionCall')).length;
    // The first turn has none before it, so a conversation that opens with a call is refused here.
    // Function responses come under the role `user` too, so a further call after them passes.
    if (calls > 0 && contents[i - 1]?.role !== 'user') {
      refuse(
        'Please ensure that function call turn comes immediately after a user turn or after a function response turn.',
      );
    }
    const responses = parts.filter(has('functionResponse')).length;
    // The parts of the turn before were found non-empty in the previous round, so they can be
    // filtered without another check.
    const called = contents[i - 1]?.parts.filter(has('functionCall')).length ?? 0;
    if (responses > 0 && called === 0) {
      refuse('Please ensure that function response turn comes immediately after a function call turn.');
    }
    // Also catches calls that got no answer: after two calls, a turn of plain text gives 2 against
    // 0. Calls in the last turn pass, since no later turn is compared with them.
    if (called !== responses) {
      refuse(
        'Please ensure that the number of function response parts is equal to the number of function call parts of the function call turn.',
      );
    }
  }
};

/** Whoever brings a conversation from elsewhere may say so in place of a signature. */
const EXCUSES = ['skip_thought_signature_validator', 'context_engineering_is_the_way_to_go'];

/** In the turn that goes on, the first call of each step needs the signature that came with it. */
const genuineCalls: ContentRule = ({ contents }, model) => {
  if (!/gemini-[3-9]/.test(model)) return;
  // A user turn that holds just function responses does not move this point. With a question at 0
  // and calls at 1 and 3, both calls are checked. If no user turn has text, the index is -1 and no
  // call is skipped as old.
  const asked = contents.findLastIndex(({ role, parts }) => role === 'user' && parts.some(has('text')));
  for (const [i, { parts }] of contents.entries()) {
    const { functionCall, thoughtSignature: signature } = parts.find(has('functionCall')) ?? {};
    if (!functionCall || i < asked) continue;
    if (!signature) {
      refuse(
        `Function call is missing a thought_signature in functionCall parts. This is required for tools to work correctly, and missing thought_signature may lead to degraded model performance. Additional data, function call \`default_api:${functionCall.name}\` , position ${i + 1}. Please refer to https://ai.google.dev/gemini-api/docs/thought-signatures for more details.`,
      );
    }
    // The signature is made from the function's name, so one taken from a call to another function
    // does not match.
    if (!EXCUSES.includes(signature) && !isSigned('google', functionCall.name, signature))
      refuse('Corrupted thought signature.');
  }
};

const wholeParts: ContentRule = ({ contents }) => {
  for (const [i, { parts }] of contents.entries()) {
    for (const [j, { functionCall, functionResponse, inlineData }] of parts.entries()) {
      const place = `* GenerateContentRequest.contents[${i}].parts[${j}]`;
      if (functionCall?.name === '') refuse(`${place}.function_call.name: Name cannot be empty.`);
      if (functionResponse?.name === '') refuse(`${place}.function_response.name: Name cannot be empty.`);
      // Pictures can also sit inside a function response. Entries without inline data stay in the
      // list as undefined, and the optional access below passes over them.
      const pictures = [inlineData, ...(functionResponse?.parts ?? []).map((part) => part.inlineData)];
      if (pictures.some((picture) => picture?.mimeType.startsWith('image/') && !typeOfPicture(picture.data)))
        refuse(
          'Unable to process input image. Please retry or report in https://developers.generativeai.google/guide/troubleshooting',
        );
    }
  }
};

const MAX_BYTES = 20 * 1024 * 1024;

const smallRequest: ContentRule = (body) => {
  if (JSON.stringify(body).length > MAX_BYTES) refuse(`Request payload size exceeds the limit: ${MAX_BYTES} bytes.`);
};

/**
 * genuineCalls and wholeParts read `parts` without checking that it is there, so turnsInOrder,
 * which refuses a turn without parts, has to stand before them.
 */
export const google: readonly ContentRule[] = [knownFields, turnsInOrder, genuineCalls, wholeParts, smallRequest];
