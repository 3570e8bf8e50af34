/*
 * Invites the person to sign in, with wording that depends on whether an earlier sign-in has
 * ended, above a fixed row of what an account offers. It holds no state: the button only calls
 * back to whoever renders it.
 */
import { Button, Separator, VornGlyph } from '@vorn/ui';
import { ArrowRight, Coins, Sparkles, Users } from 'lucide-react';

/**
 * The label is also the React key, so it has to be unique. The row below is laid out in three
 * columns, so a fourth entry would wrap onto a second line.
 */
const connectCardFeatures = [
  { label: '500+ models', icon: Sparkles },
  { label: 'Credits & Vorn Pass', icon: Coins },
  { label: 'Team workspaces', icon: Users },
];

interface ConnectVornAccountCardProps {
  /** There was an account, whose sign-in holds no longer. */
  expired?: boolean;
  /**
   * Called with the click event, since it is passed straight to the button; a handler should not
   * expect an argument of its own.
   */
  onLogin: () => void;
}

/** What an account brings, and the way to one. */
export const ConnectVornAccountCard = ({ expired = false, onLogin }: ConnectVornAccountCardProps) => (
  <div data-qa-id="vorn-account-signed-out" className="grid gap-4">
    <div className="grid justify-items-center gap-2 py-2 text-center">
      <VornGlyph className="size-6" />
      <h3 className="font-medium">
        {expired ? 'Your Vorn sign-in has expired or was revoked' : 'Connect your Vorn account'}
      </h3>
      <p className="max-w-100 text-muted-foreground">
        {expired
          ? 'Sign in again to keep using your models, credit balance, and team workspaces.'
          : 'One connection for frontier models, your credit balance, and team workspaces — without leaving the app.'}
      </p>
      <Button data-qa-id="vorn-account-login" className="mt-1" onClick={onLogin}>
        Sign in
        <ArrowRight data-icon="inline-end" />
      </Button>
    </div>
    <Separator />
    <div role="list" className="grid grid-cols-3 gap-2 text-center text-xs text-muted-foreground">
      {connectCardFeatures.map(({ label, icon: Icon }) => (
        <div key={label} role="listitem" className="grid justify-items-center gap-1.5">
          <Icon />
          {label}
        </div>
      ))}
    </div>
  </div>
);
