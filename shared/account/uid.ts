/** A user id in the backend's form, which owns every stored row and recording. */
export function toBackendUserUid(idOrUid: string | null | undefined): string {
  const id = idOrUid?.trim() ?? ''
  return /^[0-9a-f]{24}$/i.test(id) ? `user_${id}` : id
}
