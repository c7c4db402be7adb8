export interface Still {
  width: number
  height: number
  drawing: string
}
