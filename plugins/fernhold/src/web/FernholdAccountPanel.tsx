/*
 * Shows the Fernhold account as one row of the settings, with its status and the buttons that fit
 * it. The host looks up the shared account object, and the panel reads session and pending action
 * from a hook, showing a skeleton until the session is known. A press runs an action, whose
 * failure appears as a toast, while a second hook keeps the keyboard focus among the buttons as
 * they change.
 */
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import type { SignInResult } from '@vorn/plugin-local-inference/contracts';
import { showToast } from '@vorn/plugin-shell/contracts';
import {
  Button,
  FernholdLogo,
  focusFirstControl,
  SettingsRow,
  Skeleton,
  SkeletonText,
  useSettingTarget,
} from '@vorn/ui';
import { LogIn, LogOut } from 'lucide-react';
import { type ReactNode, type Ref, useEffect, useRef } from 'react';
import { accountObject, type FernholdSession } from '../contracts';
import { type FernholdAccount, useFernholdAccount } from './useFernholdAccount';

const SECURE_CHANNEL = 'fernhold-secure';

/**
 * Prefers the email, then the username, then general words: a session with only the username "ada"
 * gives "Signed in as ada". For an error, the reason itself is the text.
 */
export function fernholdSessionText(session: FernholdSession): string {
  switch (session.status) {
    case 'authenticated':
      return `Signed in as ${session.user.email ?? session.user.username ?? 'your Fernhold account'}`;
    case 'error':
      return session.reason;
    case 'anonymous':
      return 'Not signed in.';
  }
}

const FernholdAccountIcon = () => <FernholdLogo fill="#07CA4A" className="size-4.5" />;

interface RowProps {
  status: ReactNode;
  actions?: Ref<HTMLDivElement>;
  children: ReactNode;
  'data-state'?: 'loading';
}

/**
 * The loading state is read here for aria-busy and also passed on with the other properties, so
 * the attribute and what assistive technology hears cannot differ.
 */
const Row = ({ status, actions, children, ...props }: RowProps) => (
  <SettingsRow.Row
    {...useSettingTarget('vorn.fernhold/fernhold-account')}
    data-qa-id="account-fernhold-row"
    aria-busy={props['data-state'] === 'loading'}
    {...props}
  >
    <FernholdAccountIcon />
    <SettingsRow.Content>
      <SettingsRow.Title>
        <span className="flex-none">Fernhold</span>
        <span aria-hidden className="font-normal text-muted-foreground">
          ·
        </span>
        {status}
      </SettingsRow.Title>
      <SettingsRow.Description className="line-clamp-none">
        Browse and download models from the Fernhold model catalog, and install packages from authenticated channels
        like {SECURE_CHANNEL}.
      </SettingsRow.Description>
    </SettingsRow.Content>
    <SettingsRow.Actions ref={actions} data-qa-id="account-fernhold-actions">
      {children}
    </SettingsRow.Actions>
  </SettingsRow.Row>
);

const FernholdAccountPanelLoading = () => (
  <Row data-state="loading" status={<SkeletonText className="w-40" />}>
    <Skeleton>
      <LogIn data-icon="inline-start" />
      Sign in
    </Skeleton>
  </Row>
);

/** The pressed button waits, or makes room for another: the keyboard goes on to what can be pressed next. */
function useKeyboardInActions(isWaiting: boolean, isSignedIn: boolean) {
  const actions = useRef<HTMLDivElement>(null);
  // Remembers a press across renders without causing one. It keeps the focus from being taken when
  // the row merely appears or the session changes by itself.
  const isPressed = useRef(false);
  useEffect(() => {
    const { activeElement, body } = document;
    // A button that is disabled or removed can leave the focus on the body, so that counts as
    // being here. If the person has moved on to another control, the focus is left alone.
    const isHere = activeElement === body || actions.current?.contains(activeElement);
    // Runs after the render, when the new buttons exist. During a sign-in the focus goes to
    // "Cancel"; once it has ended, the effect runs again and moves it to the first button then
    // shown.
    if (isPressed.current && isHere) focusFirstControl(actions.current);
    // Stays true while the action is pending, so that its end moves the focus once more, and is
    // false after that.
    isPressed.current = isWaiting;
  }, [isWaiting, isSignedIn]);
  return { actions, onPress: () => void (isPressed.current = true) };
}

function FernholdAccountPanel({ account }: { account: FernholdAccount }) {
  const { session, resolving, pending, signIn, cancelSignIn, signOut } = useFernholdAccount(account);
  const sdk = useSdk();
  const isSignedIn = session.status === 'authenticated';
  // Called before the return for the loading row, because React needs the same hooks in the same
  // order at each render.
  const { actions, onPress } = useKeyboardInActions(pending !== undefined, isSignedIn);
  if (resolving) return <FernholdAccountPanelLoading />;

  const run = async (action: () => Promise<SignInResult>, failure: string) => {
    // Must come before the action, which changes the pending state and so sets off the effect that
    // looks for the press.
    onPress();
    const result = await action();
    // Cancelling was the person's own choice and needs no message.
    if (result.ok || result.cancelled) return;
    showToast(sdk, { level: 'error', title: failure, description: result.reason });
  };
  return (
    <Row
      actions={actions}
      status={
        <span
          data-qa-id={isSignedIn ? 'account-fernhold-email' : 'account-fernhold-status'}
          className="truncate font-normal text-muted-foreground"
        >
          {fernholdSessionText(session)}
        </span>
      }
    >
      {isSignedIn ? (
        <Button
          size="sm"
          variant="outline"
          data-qa-id="account-fernhold-sign-out"
          disabled={pending !== undefined}
          onClick={() => void run(signOut, 'Could not sign out of Fernhold')}
        >
          <LogOut data-icon="inline-start" />
          Sign out
        </Button>
      ) : (
        <>
          {pending === 'sign-in' && (
            <Button
              size="sm"
              variant="ghost"
              data-qa-id="account-fernhold-cancel-sign-in"
              onClick={() => void cancelSignIn()}
            >
              Cancel
            </Button>
          )}
          <Button
            size="sm"
            variant="outline"
            data-qa-id="account-fernhold-sign-in"
            disabled={pending !== undefined}
            onClick={() => void run(signIn, 'Could not sign in to Fernhold')}
          >
            <LogIn data-icon="inline-start" />
            {pending === 'sign-in' ? 'Waiting for browser…' : 'Sign in'}
          </Button>
        </>
      )}
    </Row>
  );
}

/** The account of the package platform on the page of all accounts. */
export function FernholdAccountPanelHost() {
  // Without a provided account the row is left out. The check sits in a component of its own, so
  // that the hooks of the panel always get an account.
  const account = useDomainObject(accountObject);
  return account ? <FernholdAccountPanel account={account} /> : null;
}
