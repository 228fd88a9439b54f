import { get, post, type Paging } from '@/kit/request'

export interface NewFeedback {
  title: string
  content: string
  images: string[]
}

export interface Feedback extends Omit<NewFeedback, 'images'> {
  opinion_id: number
  images?: string[] | null
  reply_content: string
  created: string
  updated: string
}

export const feedbackList = get('/opinionFeedback/opinionList')<Paging, { data: Feedback[]; count: number }>()
export const addFeedbackList = post('/opinionFeedback/opinionAdd')<NewFeedback, null>()
export const infoFeedback = get('/opinionFeedback/opinionDetails')<{ opinion_id: number }, Feedback>({ images: [] })
