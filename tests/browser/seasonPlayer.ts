/*
 * Signs players up and lets them act through the backend's remote procedures, with no screen
 * involved. A new player already has a public deck, set as the first slot of the loadout, and
 * carries a `call` function bound to the player's own client. Team registration builds on this: it
 * needs the captain's and the mates' `call` and `deckId`.
 */
import { signUpPlayer } from './kit';

const BEYS = [
  ['Wizard Rod', '3-60', 'Flat'],
  ['Phoenix Wing', '9-60', 'Ball'],
  ['Shark Edge', '5-60', 'Rush'],
];

/** A player of the community who does by their own program what others do in the app. */
export async function createPlayer(address: string, name: string) {
  const client = await signUpPlayer(address, name.toLowerCase(), name);
  const call = async <Reply = unknown>(procedure: string, values: object = {}): Promise<Reply> => {
    // The client reports a refusal in `error` instead of throwing, so without the check below a
    // failed call would pass for a success.
    const { data, error } = await client.rpc(procedure, values);
    if (error) throw new Error(`${name}, ${procedure}: ${error.message}`);
    return data as Reply;
  };
  const combos = BEYS.map(([blade, ratchet, bit]) => ({ system: 'BX', blade, ratchet, bit }));
  const deck = { p_id: null, p_name: `${name}s deck`, p_combos: combos, p_public: true };
  const { id: deckId } = await call<{ id: string }>('upsert_deck', deck);
  await call('set_my_loadout', { p_slot1: deckId, p_slot2: null });
  return { name, handle: name.toLowerCase(), account: client.account, deckId, call };
}

export type Player = Awaited<ReturnType<typeof createPlayer>>;

/**
 * The first player of the list registers the team and must exist; the others are invited by
 * handle. The team's id comes from that reply, so the mates can accept only afterwards, one by
 * one, each with their own deck.
 */
export async function makeTeam(postId: string, name: string, [captain, ...mates]: Player[]) {
  const { team } = await captain!.call<{ team: { id: string } }>('create_team_and_register', {
    p_event: postId,
    p_name: name,
    p_members: mates.map((mate) => ({ name: mate.name, handle: mate.handle, role: 'player' })),
    p_deck_id: captain!.deckId,
    p_override: false,
    p_switch: false,
  });
  for (const { call, deckId } of mates) {
    await call('accept_team_invite_for_event', {
      p_team: team.id,
      p_event: postId,
      p_deck_id: deckId,
      p_override: false,
      p_switch: false,
    });
  }
}
