import { useEffect, useState } from 'react';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { either } from '../../../base/language.ts';

/** A server of the user's own: its address, and the token that opens it. */
interface Server {
  url: string;
  token: string;
}

export const NO_SERVER: Server = { url: '', token: '' };

/** What stands in the fields, the saved server at first, and the way to change it. */
export function useTypedServer(saved: Server | null) {
  const [typed, setTyped] = useState(NO_SERVER);
  useEffect(() => {
    if (saved) setTyped(saved);
  }, [saved]);
  const type = (changes: Partial<Server>) => setTyped((before) => ({ ...before, ...changes }));
  return [typed, type] as const;
}

/** The server as typed; none without an address. Throws for an address that could never answer. */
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
  /** An address to show how one looks. */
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
