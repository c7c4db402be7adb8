import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import Secret from 'gi://Secret?version=1'

const schema = Secret.Schema.new('ai.wembrix.voice', Secret.SchemaFlags.NONE, {
  purpose: Secret.SchemaAttributeType.STRING,
})
const attributes = { purpose: 'encryption' }

/** The application's key, made on first use (base64 of 32 bytes). Null without a keychain, or when the user keeps it locked. */
export async function fetchEncryptionKey(): Promise<string | null> {
  try {
    const key = await new Promise<string | null>((resolve, reject) =>
      Secret.password_lookup(schema, attributes, null, (_: unknown, result: unknown) => {
        try {
          resolve(Secret.password_lookup_finish(result))
        } catch (error) {
          reject(error)
        }
      }),
    )
    return key ?? (await makeKey())
  } catch {
    return null
  }
}

function makeKey(): Promise<string> {
  const random = Gio.File.new_for_path('/dev/urandom').read(null)
  const key = GLib.base64_encode(random.read_bytes(32, null).get_data())
  random.close(null)
  return new Promise((resolve, reject) =>
    Secret.password_store(schema, attributes, null, 'Wembrix', key, null, (_: unknown, result: unknown) => {
      try {
        Secret.password_store_finish(result)
        resolve(key)
      } catch (error) {
        reject(error)
      }
    }),
  )
}
