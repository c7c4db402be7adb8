import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import Secret from 'gi://Secret?version=1'
import type { Native } from '../../../gjs/native'
import { asked } from './asked'

// While a keyring is locked, its entries can't be found by the name of their schema.
const schema = Secret.Schema.new('ai.wembrix.voice', Secret.SchemaFlags.DONT_MATCH_NAME, {
  application: Secret.SchemaAttributeType.STRING,
  purpose: Secret.SchemaAttributeType.STRING,
})
const attributes = { application: 'ai.wembrix.voice', purpose: 'encryption' }

/** The application's key, made on first use (base64 of 32 bytes). Null without a keychain, or when the user keeps it locked. */
export async function fetchEncryptionKey(): Promise<string | null> {
  try {
    const key = await asked<string | null>(
      (done) => Secret.password_lookup(schema, attributes, null, done),
      Secret.password_lookup_finish,
    )
    // A new key in the place of one that stayed locked would make everything unreadable that was sealed with it.
    return key ?? ((await isKept()) ? null : await makeKey())
  } catch {
    return null
  }
}

/** The key, if the keychain is unlocked by now; otherwise null, without asking the user to unlock it. */
export async function fetchUnlockedKey(): Promise<string | null> {
  try {
    const service = await asked<Native>(
      (done) => Secret.Service.get(Secret.ServiceFlags.NONE, null, done),
      Secret.Service.get_finish,
    )
    const collection = await asked<Native>(
      (done) =>
        Secret.Collection.for_alias(
          service,
          Secret.COLLECTION_DEFAULT,
          Secret.CollectionFlags.NONE,
          null,
          done,
        ),
      Secret.Collection.for_alias_finish,
    )
    return collection && !collection.get_locked() ? fetchEncryptionKey() : null
  } catch {
    return null
  }
}

async function isKept(): Promise<boolean> {
  const items = await asked<unknown[]>(
    (done) => Secret.password_search(schema, attributes, Secret.SearchFlags.NONE, null, done),
    Secret.password_search_finish,
  )
  return items.length > 0
}

async function makeKey(): Promise<string> {
  const random = Gio.File.new_for_path('/dev/urandom').read(null)
  const key = GLib.base64_encode(random.read_bytes(32, null).get_data())
  random.close(null)
  await asked(
    (done) => Secret.password_store(schema, attributes, null, 'Wembrix', key, null, done),
    Secret.password_store_finish,
  )
  return key
}
