import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { SignInScreen } from './SignInScreen';

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } });

test('a refusal stands at the password and keeps what was typed; a new account says that it signs in', async () => {
  const refusal = { code: 'invalid_credentials', message: 'Invalid login credentials' };
  const onSignIn = vi.fn(async () => ({ error: refusal }));
  const onSignUp = vi.fn(async () => ({ error: null }));
  const others = { onGoogle: vi.fn(), onGoogleToken: vi.fn(), onGuest: vi.fn(), onJudge: vi.fn() };
  render(<SignInScreen onSignIn={onSignIn} onSignUp={onSignUp} {...others} />);

  type('Email or username', ' Alex_99 ');
  // A name alone isn't enough; the button waits for a password too.
  expect(button('Sign in').disabled).toBe(true);
  type('Password', 'secret');
  // The awaited act lets the asynchronous submit finish, so its state is on the screen before the
  // next check.
  await act(async () => fireEvent.click(button('Sign in')));
  // The spaces around the name reach the callback as typed.
  expect(onSignIn).toHaveBeenCalledWith(' Alex_99 ', 'secret');
  expect(screen.getByLabelText('Password').getAttribute('aria-invalid')).toBe('true');
  const told = 'Invalid login credentials. Forgotten it? Whoever runs this Korvanta can set a new one.';
  // getByText throws when nothing matches, so the call is itself the check.
  screen.getByText(told);

  fireEvent.click(button('Need an account? Sign up'));
  expect(screen.queryByText(told)).toBeNull();
  type('Email', 'alex@example.com');
  await act(async () => fireEvent.click(button('Create account')));
  expect(onSignUp).toHaveBeenCalledWith('alex@example.com', 'secret');
  screen.getByText('Account created — signing you in…');
});
