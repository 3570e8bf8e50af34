/*
 * Plays providers that can be signed in to without a real service, so that each way of signing in
 * can be tried. A sign-in through the browser begins with authorize, which opens an attempt and
 * remembers it for the provider, and ends with complete, which waits for that attempt or checks a
 * pasted code. Only a sign-in that succeeds is stored in the credentials, and these decide whether
 * a provider counts as connected.
 */
import type { OAuthAuthorization, ProviderRecord, ProviderSignInMethod } from '@vorn/agent-client';
import { SIGN_IN_CODE } from '../account/Account';
import type { Credentials } from '../account/Credentials';
import { SignInAttempts } from '../account/SignInAttempts';
import { badRequest, notFound } from '../http/errors';

const SAMPLE_MODEL = 'sample';
const PASTED_CODE = '1234';

type SampleProvider = {
  id: string;
  name: string;
  /** Without any, the program's own methods for this provider hold. */
  methods?: ProviderSignInMethod[];
  /**
   * Shown to the person, but also searched for the sign-in code, which then goes into the URL.
   */
  instructions?: string;
  /** How the sign-in ends; without it, with an approval in the browser. */
  ends?: 'with a code' | 'refused';
};

const browser: ProviderSignInMethod = { type: 'oauth', label: 'Sign in with the browser' };
const apiKey: ProviderSignInMethod = { type: 'api', label: 'API key' };
/**
 * With `when`, the field is meant for one answer to an earlier prompt, as the Azure entry does
 * with `endpointType`.
 */
const text = (key: string, message: string, when?: object) => ({ type: 'text', key, message, ...(when && { when }) });

const SAMPLES: SampleProvider[] = [
  { id: 'sample-browser', name: 'Sample Browser', methods: [browser], instructions: 'Approve the sign-in there.' },
  {
    id: 'sample-device',
    name: 'Sample Device',
    methods: [{ type: 'oauth', label: 'Sign in with a device code' }, apiKey],
    instructions: `Enter code: ${SIGN_IN_CODE} in the browser`,
  },
  {
    id: 'sample-paste',
    name: 'Sample Paste',
    methods: [{ type: 'oauth', label: 'Sample account' }],
    instructions: `Any code is wrong but ${PASTED_CODE}.`,
    ends: 'with a code',
  },
  { id: 'sample-refused', name: 'Sample Refused', methods: [browser], ends: 'refused' },
  {
    id: 'azure',
    name: 'Azure OpenAI',
    methods: [
      {
        ...apiKey,
        prompts: [
          {
            type: 'select',
            key: 'endpointType',
            message: 'Endpoint',
            options: [
              { label: 'Resource name', value: 'resourceName' },
              { label: 'Full endpoint URL', value: 'baseURL' },
            ],
          },
          text('resourceName', 'Resource name', { key: 'endpointType', op: 'eq', value: 'resourceName' }),
          text('baseURL', 'Endpoint URL', { key: 'endpointType', op: 'eq', value: 'baseURL' }),
        ],
      },
    ],
  },
  { id: 'google-vertex', name: 'Google Vertex AI' },
];

/** Providers without any service behind them, for trying each way to sign in. All lead to the scripted model. */
export class SampleProviders {
  /**
   * Public, so that whatever serves the sign-in page can work on the same attempts that complete
   * waits for.
   */
  readonly signIns = new SignInAttempts();
  readonly #credentials: Credentials;
  /** The last attempt for each provider. */
  readonly #attempts = new Map<string, string>();

  constructor(credentials: Credentials) {
    this.#credentials = credentials;
  }

  has(providerID: string): boolean {
    return SAMPLES.some(({ id }) => id === providerID);
  }

  isConnected(providerID: string): boolean {
    return this.has(providerID) && this.#credentials.get(providerID) !== undefined;
  }

  /**
   * Lists all samples, connected or not. The stored key is added only if there is one, so a
   * sign-in through the browser leaves it out.
   */
  records(): ProviderRecord[] {
    return SAMPLES.map(({ id, name }) => {
      const stored = this.#credentials.get(id);
      return {
        id,
        name,
        source: stored?.type === 'oauth' ? 'custom' : 'api',
        env: [],
        models: {
          [SAMPLE_MODEL]: {
            id: SAMPLE_MODEL,
            name: `${name} model`,
            limit: { context: 200_000, output: 32_000 },
            capabilities: { attachment: true, reasoning: false },
          },
        },
        ...(stored?.key && { key: stored.key }),
      };
    });
  }

  /**
   * Undefined for an unknown provider, but also for a sample that names no methods, such as
   * `google-vertex`. Use `has` to tell them apart.
   */
  methodsOf(providerID: string): ProviderSignInMethod[] | undefined {
    return SAMPLES.find(({ id }) => id === providerID)?.methods;
  }

  authorize(providerID: string, serverUrl: string): OAuthAuthorization {
    const { instructions = '', ends } = this.#sample(providerID);
    const { attemptID, token } = this.signIns.begin();
    // A new attempt replaces the provider's earlier one, so complete waits for the newest page
    // that was opened.
    this.#attempts.set(providerID, attemptID);
    const method = ends === 'with a code' ? 'code' : 'auto';
    const code = instructions.includes(SIGN_IN_CODE) ? `?code=${SIGN_IN_CODE}` : '';
    return { url: `${serverUrl}/sign-in/${token}${code}`, method, instructions, attemptID };
  }

  /**
   * Nothing is stored until the last line, so a wrong code, an abort or a refusal leaves the
   * credentials as they were.
   */
  async complete(providerID: string, code: string | undefined, signal: AbortSignal): Promise<void> {
    const { name, ends } = this.#sample(providerID);
    if (ends === 'with a code') {
      if (code !== PASTED_CODE) throw badRequest('This code is not right. Copy it from the page once more.');
    } else {
      const attemptID = this.#attempts.get(providerID) ?? '';
      await this.signIns.waitForApproval(attemptID, signal).catch((error: unknown) => {
        // An approval that comes later must not look as if it led anywhere.
        if (signal.aborted) this.signIns.cancel(attemptID);
        // Thrown on after the clean-up, since swallowing it would let the sign-in go through as
        // approved.
        throw error;
      });
      // Checked after the wait, so the person approves first and then meets the refusal.
      if (ends === 'refused') throw badRequest(`${name} refused the sign-in: this account may not use any model.`);
    }
    this.#credentials.set(providerID, { type: 'oauth' });
  }

  #sample(providerID: string): SampleProvider {
    // An unknown ID ends here as not found, before an attempt is begun or credentials are touched.
    const sample = SAMPLES.find(({ id }) => id === providerID);
    if (!sample) throw notFound('Provider', providerID);
    return sample;
  }
}
