import { PATCH_BYTE_LENGTH_HEADER } from '../../../contracts';

/** The main process refused to send a diff. */
export class DiffStreamError extends Error {
  override readonly name = 'DiffStreamError';

  constructor(
    message: string,
    readonly status: number,
    /** The size of a diff that is too large. */
    readonly patchByteLength: number | null,
  ) {
    super(message);
  }

  static async from(response: Response): Promise<DiffStreamError> {
    const text = (await response.text()).trim();
    const length = response.headers.get(PATCH_BYTE_LENGTH_HEADER) ?? '';
    const bytes = /^\d+$/.test(length) ? Number(length) : Number.NaN;
    return new DiffStreamError(
      text || `Request failed (${response.status}).`,
      response.status,
      Number.isSafeInteger(bytes) ? bytes : null,
    );
  }
}
