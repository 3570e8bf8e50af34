// What the responses format refuses.
import type { ResponsesBody, StoredItems } from '../formats/responses';
import { dataIn, typeOfPicture } from '../pictures';
import { refuse, Refusal } from '../Refusal';
import { isSigned } from '../signatures';

/**
 * Item types without an entry, such as `function_call_output`, may have an id of any form.
 */
const BEGINNINGS: Record<string, string> = { function_call: 'fc', reasoning: 'rs', message: 'msg' };

export function knownItems({ input, store }: ResponsesBody, stored: StoredItems): void {
  for (const [i, { type, id = '', role, encrypted_content: thoughts }] of input.entries()) {
    // A reference carries no content, so it must be stored. Reasoning has to be stored only when
    // it comes without its encrypted content.
    const isMissing = type === 'item_reference' || (type === 'reasoning' && !thoughts);
    if (isMissing && !stored.has(id)) {
      const hint =
        store === false
          ? ' Items are not persisted when `store` is set to false. Try again with `store` set to true, or remove this item from your input.'
          : '';
      throw new Refusal(404, `Item with id '${id}' not found.${hint}`, { param: 'input' });
    }
    // An assistant item without a type is taken for a message, so its id must begin with `msg`. A
    // user item without a type finds no entry and is not checked.
    const beginning = BEGINNINGS[type ?? (role === 'assistant' ? 'message' : '')];
    if (id && beginning && !id.startsWith(beginning)) {
      const param = `input[${i}].id`;
      refuse(`Invalid '${param}': '${id}'. Expected an ID that begins with '${beginning}'.`, {
        param,
        code: 'invalid_value',
      });
    }
    // The signature covers the item's id, so encrypted content that is moved to another id is
    // refused.
    if (thoughts && !isSigned('openai', id, thoughts)) {
      refuse(`The encrypted content ${thoughts.slice(0, 4)}...${thoughts.slice(-4)} could not be verified.`, {
        code: 'invalid_encrypted_content',
      });
    }
  }
}

/**
 * Puts the stored item in place of one sent with the same id, so a reference shows its real type
 * and `call_id`. Unknown ids leave the item as it was sent.
 */
const itemsOf = ({ input }: ResponsesBody, stored: StoredItems) =>
  input.map((item) => stored.get(item.id ?? '') ?? item);

/** A call that is sent with its id needs the thoughts that led to it. */
export function thoughtsOfCalls(body: ResponsesBody, stored: StoredItems): void {
  // Taken from the input as sent, so a reference to the reasoning is as good as the reasoning
  // itself.
  const ids = body.input.map(({ id }) => id);
  for (const { type, id = '' } of itemsOf(body, stored)) {
    // A call and its reasoning share the 20 characters after the prefix:
    // `fc_0123456789abcdefghijXY` needs `rs_0123456789abcdefghij`. A shorter id is left unchanged
    // by the replacement.
    const thoughts = id.replace(/^fc_(.{20}).*/, 'rs_$1');
    if (type === 'function_call' && id.startsWith('fc_') && !ids.includes(thoughts)) {
      refuse(
        `Item '${id}' of type 'function_call' was provided without its required 'reasoning' item: '${thoughts}'.`,
        { param: 'input' },
      );
    }
  }
}

/**
 * Matches calls and outputs by `call_id` over the whole input, wherever they stand. If both kinds
 * of mismatch occur, the open call is reported.
 */
export function answeredCalls(body: ResponsesBody, stored: StoredItems): void {
  const items = itemsOf(body, stored);
  const idsOf = (wanted: string) => items.filter(({ type }) => type === wanted).map(({ call_id: id }) => id);
  const [calls, outputs] = [idsOf('function_call'), idsOf('function_call_output')];
  const open = calls.find((id) => !outputs.includes(id));
  const foreign = outputs.find((id) => !calls.includes(id));
  if (open) refuse(`No tool output found for function call ${open}.`, { param: 'input' });
  if (foreign) refuse(`No tool call found for function call output with call_id ${foreign}.`, { param: 'input' });
}

export function shortCallIDs({ input }: ResponsesBody): void {
  for (const [i, { call_id: id = '' }] of input.entries()) {
    const param = `input[${i}].call_id`;
    // 64 characters pass and 65 do not. A missing `call_id` has length 0 and passes.
    if (id.length > 64) {
      refuse(
        `Invalid '${param}': string too long. Expected a string with maximum length 64, but got a string with length ${id.length} instead.`,
        { param, code: 'string_above_max_length' },
      );
    }
  }
}

export function plainNames({ input }: ResponsesBody): void {
  for (const [i, { type, name = '' }] of input.entries()) {
    const param = `input[${i}].name`;
    // A call without a name is refused too, since the pattern wants at least one character.
    if (type === 'function_call' && !/^[a-zA-Z0-9_-]+$/.test(name)) {
      refuse(
        `Invalid '${param}': string does not match pattern. Expected a string that matches the pattern '^[a-zA-Z0-9_-]+$'.`,
        { param, code: 'invalid_value' },
      );
    }
  }
}

export function realPictures({ input }: ResponsesBody): void {
  // Content and output may each be a string or a list. Flattening by one level spreads the lists
  // into parts and leaves strings whole, and these are skipped below.
  const parts = input.flatMap(({ content, output }) => [content ?? [], output ?? []]).flat();
  for (const part of parts) {
    const base64 = typeof part === 'string' ? undefined : dataIn(part.image_url ?? '');
    if (base64 !== undefined && !typeOfPicture(base64)) {
      refuse(
        "The image data you provided does not represent a valid image. Please check your input and try again with one of the following image formats: ['image/jpeg', 'image/png', 'image/gif', 'image/webp'].",
        { param: 'input', code: 'invalid_value' },
      );
    }
  }
}
