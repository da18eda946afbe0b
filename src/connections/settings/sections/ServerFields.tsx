import { useEffect, useState } from 'react';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { either } from '../../../base/language.ts';

/** The user's own server: its address, and the token that gives access. */
interface Server {
  url: string;
  token: string;
}

export const NO_SERVER: Server = { url: '', token: '' };

/** Returns the content of the fields, which is the saved server at first, and a function that changes it. */
export function useTypedServer(saved: Server | null) {
  const [typed, setTyped] = useState(NO_SERVER);
  useEffect(() => {
    if (saved) setTyped(saved);
  }, [saved]);
  const type = (changes: Partial<Server>) => setTyped((before) => ({ ...before, ...changes }));
  return [typed, type] as const;
}

/** Returns the server as typed, or null without an address. Throws if the address can't work. */
export function serverOf({ url, token }: Server): Server | null {
  const address = url.trim();
  if (address && !/^https?:\/\/./i.test(address)) {
    throw new Error(
      either(
        'The address must begin with https:// or http://.',
        'L’adresse doit commencer par https:// ou http://.',
      ),
    );
  }
  return address ? { url: address, token: token.trim() } : null;
}

interface ServerFieldsProps {
  typed: Server;
  onType(changes: Partial<Server>): void;
  /** An example of an address. */
  example: string;
  addressName: string;
  tokenName: string;
}

export const ServerFields = ({ typed, onType, example, addressName, tokenName }: ServerFieldsProps) => (
  <>
    <FieldRow
      icon="link"
      value={typed.url}
      onChangeText={(url) => onType({ url })}
      placeholder={example}
      accessibilityLabel={addressName}
      autoCapitalize="none"
      autoCorrect={false}
    />
    <FieldRow
      icon="key"
      value={typed.token}
      onChangeText={(token) => onType({ token })}
      placeholder={tokenName}
      secureTextEntry
    />
  </>
);
